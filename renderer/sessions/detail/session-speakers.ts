import type { TranscriptTurn } from '../../../main/library/transcript/transcript-turn.ts';
import { authorOf, type SessionNames } from '../../kit/sessions/session-names.ts';

/** Who speaks at the beginning of a session, each once, in the order in which they began. */
export function speakersOf(turns: readonly TranscriptTurn[], names: SessionNames): string[] {
  const labels = turns.filter(({ author }) => author).map((turn) => authorOf(names, turn));
  return [...new Set(labels)];
}
