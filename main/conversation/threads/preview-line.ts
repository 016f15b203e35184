/**
 * Markdown as one plain line, for conversation rows and cards. Replies may be very long and are read for every
 * row, so each pattern here takes a time that grows with the text and no faster.
 */
import { normalizeLine, shortened } from '../../base/values/text.ts';

const PREVIEW_CHARS = 200;

const FENCE = /```[^\n]*\n?/g;
const LINE_MARK = /^\s{0,3}(?:>\s*|(?:#{1,6}|[-*+]|\d+[.)])\s+)/gm;
/** Text and target may hold one level of brackets, as the names of routes and encyclopedia addresses do. */
const LINK = /!?\[([^[\]]*(?:\[[^[\]]*\][^[\]]*)*)\]\([^()]*(?:\([^()]*\)[^()]*)*\)/g;
const EMPHASIS = /[*`]+|~~/g;

export function plainText(markdown: string): string {
  return markdown
    .replace(/\r\n?/g, '\n')
    .replace(FENCE, '')
    .replace(LINE_MARK, '')
    .replace(LINK, '$1')
    .replace(EMPHASIS, '')
    .replace(/[^\S\n]+/g, ' ')
    .replace(/ ?\n\s*/g, '\n')
    .trim();
}

export function previewLine(markdown: string): string {
  return shortened(normalizeLine(plainText(markdown)), PREVIEW_CHARS);
}
