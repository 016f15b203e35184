/** Times of the recording at the start of a note's lines, as buttons that play it from there. */
import type { Token } from 'markdown-it';
import { formatElapsed } from '../../../main/base/values/elapsed.ts';
import { mapProse } from '../notes/prose-lines.ts';
import { chip, inlineRule, textToken } from './inline-rule.ts';
import { button } from './markup.ts';

const STAMP = String.raw`(?:\d{1,2}:)?\d{1,2}:\d{2}`;
/** "[12:30] " before the words of a list item. */
const HIGHLIGHT = new RegExp(String.raw`^\[(${STAMP})\] ?`);
/** "12:30-15:00 " before a title in bold. */
const CHAPTER = new RegExp(`^(${STAMP})(?:-(${STAMP}))? $`);

export const seekChips = inlineRule('seek_chips', ({ seeks }) => {
  if (!seeks) return undefined;
  return (children, { block, item }) => {
    const [first, second, ...rest] = children;
    if (block?.type !== 'paragraph_open' || first?.type !== 'text') return children;
    const pattern = item ? HIGHLIGHT : second?.type === 'strong_open' ? CHAPTER : undefined;
    const [stamps, start, end] = pattern?.exec(first.content) ?? [];
    if (!stamps || !start) return children;
    const words = textToken(` ${first.content.slice(stamps.length)}`);
    return [seekChip(start, end), words, ...(second ? [second, ...rest] : [])];
  };
});

function seekChip(start: string, end?: string): Token {
  const shown = [start, end].flatMap((stamp) => (stamp ? [formatElapsed(toMs(stamp))] : []));
  return chip(button({ 'data-seek': toMs(start) }, shown.join('–')));
}

function toMs(stamp: string): number {
  return stamp.split(':').reduce((seconds, part) => seconds * 60 + Number(part), 0) * 1000;
}

const STAMPED_ITEM = new RegExp(String.raw`^(\s*(?:[-*+]|\d+[.)]) )\[${STAMP}\] ?`);
const STAMPED_TITLE = new RegExp(String.raw`^ {0,3}${STAMP}(?:-${STAMP})? (?=\*\*)`);

/** Notes without their times, which lead nowhere outside of the application. */
export function stripTimestamps(text: string): string {
  return mapProse(text, (line) => line.replace(STAMPED_ITEM, '$1').replace(STAMPED_TITLE, ''));
}
