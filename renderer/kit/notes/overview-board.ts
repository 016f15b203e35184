/**
 * The board that a note may open with: a row for each thing that the meeting followed, and above them perhaps a
 * line of counts.
 */
import { codeLinesOf } from './code-lines.ts';

export const SEPARATOR = ' · ';

export const TONE_BY_GLYPH = { '●': 'settled', '◐': 'progress', '○': 'open' } as const;
type Glyph = keyof typeof TONE_BY_GLYPH;

export interface StatusRow {
  /** None for a row that is only a name in bold. */
  tone: (typeof TONE_BY_GLYPH)[Glyph] | null;
  name: string;
  status: string;
  body: string;
}

export interface OverviewCount {
  count: string;
  label: string;
}

/** A second line tells more. With a third it is ordinary text that only begins like a row. */
const GLYPH_BLOCK = /^[●◐○] .+ · .+(?:\n[^#\n].*)?$/;
const PLAIN_BLOCK = /^\*\*[^*\n]+\*\*(?:\n[^#\n].*)?$/;
const PLAIN_NAME = /^\*\*([^*\n]+)\*\*$/;
const COUNT = /^\*\*([^*]+)\*\* (.+)$/;

export function statusRowFor(block: string): StatusRow | null {
  const glyph = block.charAt(0);
  const tone = isGlyph(glyph) ? TONE_BY_GLYPH[glyph] : null;
  const [head = '', ...more] = (tone ? block.slice(1) : block).trim().split('\n');
  const body = more.join('\n').trim();
  if (!tone) {
    const name = PLAIN_NAME.exec(head.trim())?.[1]?.trim();
    return name === undefined ? null : { tone, name, status: '', body };
  }
  // A name may hold the separator too.
  const cut = head.lastIndexOf(SEPARATOR);
  const name = head.slice(0, Math.max(cut, 0)).trim();
  const status = head.slice(cut + SEPARATOR.length).trim();
  return name && status ? { tone, name, status, body } : null;
}

function isGlyph(character: string): character is Glyph {
  return Object.hasOwn(TONE_BY_GLYPH, character);
}

export function overviewStatsFor(text: string): OverviewCount[] | null {
  if (text.includes('\n')) return null;
  const counts: OverviewCount[] = [];
  for (const part of text.split(SEPARATOR)) {
    const [, count, label] = COUNT.exec(part.trim()) ?? [];
    if (!count || !label) return null;
    counts.push({ count: count.trim(), label: label.trim() });
  }
  return counts;
}

interface Paragraph {
  text: string;
  start: number;
  end: number;
  /** The number of its first line. */
  line: number;
}

function paragraphsOf(content: string): Paragraph[] {
  const paragraphs: Paragraph[] = [];
  let start = 0;
  let line = 0;
  for (const gap of [...content.matchAll(/\n{2,}/g), undefined]) {
    const end = gap?.index ?? content.length;
    const text = content.slice(start, end);
    paragraphs.push({ text, start, end, line });
    const gapLength = gap?.[0].length ?? 0;
    start = end + gapLength;
    line += text.split('\n').length - 1 + gapLength;
  }
  return paragraphs;
}

/** Only what looks like a row is asked: for the answer, all of the content is parsed. */
function hasCode(content: string, { text, line }: Paragraph): boolean {
  const codeLines = codeLinesOf(content);
  return text.split('\n').some((_, below) => codeLines.has(line + below));
}

/** Where the first board stands. Bold names alone are none: ordinary text has those too. */
export function boardRunAt(content: string): { start: number; end: number } | null {
  let run: { start: number; end: number; anchored: boolean } | undefined;
  let previous = '';
  for (const paragraph of paragraphsOf(content)) {
    const { text, start, end } = paragraph;
    const block = text.trim();
    const hasGlyph = GLYPH_BLOCK.test(block);
    if ((hasGlyph || PLAIN_BLOCK.test(block)) && !hasCode(content, paragraph)) {
      run ??= { start, end, anchored: overviewStatsFor(previous) !== null };
      run.end = end;
      run.anchored ||= hasGlyph;
    } else {
      if (run?.anchored) break;
      run = undefined;
    }
    previous = block;
  }
  return run?.anchored ? { start: run.start, end: run.end } : null;
}
