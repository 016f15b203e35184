import { normalizeLine } from '../../base/values/text.ts';

const SNIPPET_CHARS = 160;
const CHARS_BEFORE = 40;

/** What makes a line of Markdown a heading, an entry of a list or a quotation. */
const BLOCK_MARK = /^ *(?:#{1,6} +|[-*+] +(?:\[[ xX]\] +)?|> *|\d+[.)] +)/;

/** `word` is in lower case. */
export function contains(text: string | undefined, word: string): boolean {
  return text?.toLowerCase().includes(word) === true;
}

/** The first line of a note that holds the word, as plain words. */
export function lineWith(note: string, word: string): string | undefined {
  if (!contains(note, word)) return undefined;
  return note
    .split(/\r?\n/)
    .find((line) => contains(line, word))
    ?.replace(BLOCK_MARK, '');
}

/** The words around the first place of a word; the beginning of the text when it has none. */
export function snippetOf(text: string, word = ''): string {
  const line = normalizeLine(text);
  const start = characterStart(line, Math.max(0, placeOf(word, line) - CHARS_BEFORE));
  const end = characterStart(line, start + SNIPPET_CHARS);
  return `${start > 0 ? '…' : ''}${line.slice(start, end)}${end < line.length ? '…' : ''}`;
}

/** A few capitals, such as the Turkish İ, are longer in lower case. */
function placeOf(word: string, line: string): number {
  const found = line.toLowerCase().indexOf(word);
  let place = 0;
  for (let lowered = 0; lowered < found; place += 1) lowered += line.charAt(place).toLowerCase().length;
  return place;
}

/** Half an emoji would show as a broken character. */
function characterStart(line: string, at: number): number {
  return (line.codePointAt(at - 1) ?? 0) > 0xffff ? at - 1 : at;
}
