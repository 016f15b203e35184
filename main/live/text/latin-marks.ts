/**
 * The speech service at times sets full-width punctuation after Latin words. Such marks become their ASCII forms,
 * unless they stand in, or lead into, Chinese, Japanese or Korean text.
 */
const CJK = /[\u2e80-\u2fff\u3040-\u30ff\u3400-\u4dbf\u4e00-\u9fff\uac00-\ud7af\uf900-\ufaff]/;
const LATIN_END = /[\p{Script=Latin}\p{Nd}'"’”)\]%]$/u;
const MARKS = /……|\.{4,}|——|[，。？！；：、]/g;
const SENTENCE_END = /[。？！]/;
const LONG_DASH = '——';

const ASCII = new Map([
  ['，', ','],
  ['。', '.'],
  ['？', '?'],
  ['！', '!'],
  ['；', ';'],
  ['：', ':'],
  ['、', ','],
  [LONG_DASH, '—'],
]);

interface Edit {
  start: number;
  end: number;
  text: string;
}

export function latinMarksText(text: string): string {
  return latinMarksMapped(text).text;
}

/** The new text, and where an offset of the old one lies in it. */
export function latinMarksMapped(text: string): { text: string; at: (offset: number) => number } {
  const edits = editsOf(text);
  let mapped = '';
  let copied = 0;
  for (const edit of edits) {
    mapped += text.slice(copied, edit.start) + edit.text;
    copied = edit.end;
  }
  return { text: mapped + text.slice(copied), at: (offset) => offsetThrough(edits, offset) };
}

/** A text as it is compared with another that may differ in its marks and spaces. */
export function markInsensitive(text: string): string {
  return text.replace(MARKS, asciiOf).replace(/\s/g, '');
}

function editsOf(text: string): Edit[] {
  const edits: Edit[] = [];
  let clauseStart = 0;
  for (const { 0: mark, index: start } of text.matchAll(MARKS)) {
    const end = start + mark.length;
    const clause =
      text
        .slice(clauseStart, start)
        .split(/[.?!]\s/)
        .at(-1) ?? '';
    clauseStart = end;
    // Two units hold the last character, whichever plane it is of.
    const followsLatin = LATIN_END.test(text.slice(0, start).trimEnd().slice(-2)) && !CJK.test(clause);
    const rest = text.slice(end);
    const standsApart = SENTENCE_END.test(mark) && /^\s/.test(rest);
    if (!followsLatin || (CJK.test(rest.trimStart().charAt(0)) && !standsApart)) continue;
    const needsSpace = mark !== LONG_DASH && /^[\p{L}\p{N}]/u.test(rest);
    edits.push({ start, end, text: asciiOf(mark) + (needsSpace ? ' ' : '') });
  }
  return edits;
}

function asciiOf(mark: string): string {
  return ASCII.get(mark) ?? '...';
}

function offsetThrough(edits: readonly Edit[], offset: number): number {
  let shift = 0;
  for (const { start, end, text } of edits) {
    if (start >= offset) break;
    if (end > offset) return start + shift + text.length;
    shift += text.length - (end - start);
  }
  return offset + shift;
}
