/** How a line of the transcript, or an answer of the product AI, is set at the end of a meeting's notes. */
import type { LiveLine } from '../live-meeting.ts';
import { clockAt } from '../notes-merge.ts';

export function quoteLine(
  notes: string,
  { text, who, startMs }: Pick<LiveLine, 'text' | 'who' | 'startMs'>,
  startedAt: string,
  locale?: string,
): string {
  return withQuote(notes, `> ${text.trim()} ${who} · ${clockAt(startedAt, startMs, locale)}`);
}

export function quoteAnswer(notes: string, text: string, who: string, clock: string): string {
  const lines = [...text.trim().split('\n'), `${who} · ${clock}`];
  return withQuote(notes, lines.map((line) => `> ${line}`.trimEnd()).join('\n'));
}

function withQuote(notes: string, quote: string): string {
  const before = notes.trimEnd();
  return before ? `${before}\n\n${quote}\n` : `${quote}\n`;
}
