/** What a to-do shows of the session in which it came up. */
import type { SessionEvent } from '../../conversation/events/session-event.ts';
import type { TranscriptTurn } from './transcript-turn.ts';
import { transcriptTurns } from './transcript-turns.ts';

const EXCERPT_RADIUS = 6;

/** The rows around an event; none when that event shows no row. */
export function excerpt(events: readonly SessionEvent[], sourceId: string): TranscriptTurn[] {
  const rowsOf = (event: SessionEvent) =>
    transcriptTurns([event]).map((row) => ({ isSourceLine: event.id === sourceId, ...row }));
  const source = events.findIndex((event) => event.id === sourceId && rowsOf(event).length > 0);
  if (source < 0) return [];

  function nearest(candidates: readonly SessionEvent[], count: number): TranscriptTurn[] {
    const rows: TranscriptTurn[] = [];
    for (const event of candidates) {
      if (rows.push(...rowsOf(event)) === count) break;
    }
    return rows;
  }

  return [
    ...nearest(events.slice(0, source).reverse(), EXCERPT_RADIUS).reverse(),
    ...nearest(events.slice(source), EXCERPT_RADIUS + 1),
  ];
}

/** The numbers of those who speak without a name, ascending. */
export function speakersOf(events: readonly SessionEvent[]): number[] {
  const numbers = events.flatMap(({ author }) => /^Speaker (\d+)$/.exec(author)?.[1] ?? []).map(Number);
  return [...new Set(numbers)].sort((one, other) => one - other);
}
