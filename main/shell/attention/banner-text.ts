/** The start of an agent's answer as a banner shows it: its first paragraph that says something, as plain text. */
import { wholeWords } from '../../base/values/unspaced.ts';
import { unwrapMarkdown } from './unwrap-markdown.ts';

export const CHAT_BANNER_MAX_BYTES = 400;
const BANNER_ELLIPSIS = '…';

const PARAGRAPH_END = /\n(?:[ \t]*\n)+/;
/** Without the language of the code that follows, the fences of a block are those of a code span. */
const BACKTICK_FENCE = /^[ \t]{0,3}(`{3,})[^`]*$/;
const TILDE_FENCE = /^[ \t]{0,3}(~{3,}).*$/s;
const LINE_MARK = /^[ \t]{0,3}(?:[-*+][ \t]+|\d{1,3}[.)][ \t]+|#{1,6}[ \t]+|>[ \t]?)/;

/** Empty when nothing of it is text. */
export function bannerText(markdown: string, maxBytes = CHAT_BANNER_MAX_BYTES): string {
  for (const paragraph of markdown.replace(/\r\n?/g, '\n').split(PARAGRAPH_END)) {
    const text = withinBytes(flattened(paragraph), maxBytes);
    if (text) return text;
  }
  return '';
}

function flattened(paragraph: string): string {
  const lines = paragraph.split('\n').map((line) => bareFence(line).replace(LINE_MARK, ''));
  return unwrapMarkdown(lines.join(' '))
    .replace(/[ \t]+/g, ' ')
    .trim();
}

function bareFence(line: string): string {
  return line
    .replace(BACKTICK_FENCE, '$1')
    .replace(TILDE_FENCE, (_line, tildes: string) => '`'.repeat(tildes.length));
}

/** Cut at the end of a word where there is one. */
export function withinBytes(text: string, maxBytes: number): string {
  if (Buffer.byteLength(text) <= maxBytes) return text;
  const start = takeBytes(text, maxBytes - Buffer.byteLength(BANNER_ELLIPSIS));
  const kept = wholeWords(start);
  return kept && kept + BANNER_ELLIPSIS;
}

/** Whole characters only. */
function takeBytes(text: string, maxBytes: number): string {
  let bytes = 0;
  let end = 0;
  for (const character of text) {
    bytes += Buffer.byteLength(character);
    if (bytes > maxBytes) break;
    end += character.length;
  }
  return text.slice(0, end);
}
