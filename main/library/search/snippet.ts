import { t } from '../../../catalogs/app-language.ts';
import { normalizeLine } from '../../base/values/text.ts';
import { wordStart } from '../../base/values/unspaced.ts';
import { CITATION_MARKER, SPEAKER_TOKEN } from '../people/note-marks.ts';

const SNIPPET_CHARS = 160;
const CHARS_BEFORE = 40;
/** What goes on for longer is no word. */
const LONGEST_WORD = 25;

/** What makes a line of Markdown a heading, an entry of a list or a quotation. */
const BLOCK_MARK = /^ *(?:#{1,6} +|[-*+] +(?:\[[ xX]\] +)?|> *|\d+[.)] +)/;

/** Words as they are compared: in lower case, and each letter in one piece. A Mac's names of files have "é" as two. */
export function comparable(text: string): string {
  return text.normalize('NFC').toLowerCase();
}

/** `word` is comparable already. */
export function contains(text: string | undefined, word: string): boolean {
  return text !== undefined && comparable(text).includes(word);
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
  const line = normalizeLine(text.replace(CITATION_MARKER, '')).normalize('NFC');
  const start = wholeStart(line, Math.max(0, placeOf(word, line) - CHARS_BEFORE));
  const end = wholeStart(line, start + SNIPPET_CHARS);
  const words = line
    .slice(start, end)
    .trimEnd()
    .replace(SPEAKER_TOKEN, (_token, number?: string) =>
      number === undefined ? t('speakers.you') : t('speakers.speaker', { number }),
    );
  return `${start > 0 ? '…' : ''}${words}${end < line.length ? '…' : ''}`;
}

/** A few capitals, such as the Turkish İ, are longer in lower case. */
function placeOf(word: string, line: string): number {
  const found = line.toLowerCase().indexOf(word);
  let place = 0;
  for (let lowered = 0; lowered < found; place += 1) lowered += line.charAt(place).toLowerCase().length;
  return place;
}

/** A cut comes before the word, the speaker or the emoji that it would halve. */
function wholeStart(line: string, at: number): number {
  if (at >= line.length) return line.length;
  for (const { 0: token, index } of line.matchAll(SPEAKER_TOKEN))
    if (index < at && at < index + token.length) return index;
  const word = wordStart(line, at);
  if (at - word < LONGEST_WORD) return word;
  return (line.codePointAt(at - 1) ?? 0) > 0xffff ? at - 1 : at;
}
