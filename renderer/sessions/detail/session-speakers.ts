import type { TranscriptTurn } from '../../../main/library/transcript/transcript-turn.ts';
import type { SessionNames } from '../../kit/sessions/session-names.ts';

/** Who speaks at the beginning of a session, each once, in the order in which they began. */
export function speakersOf(turns: readonly TranscriptTurn[], names: SessionNames): string[] {
  const labels = turns.flatMap((turn) => {
    if (!turn.author) return [];
    const speaker = names.speakerOf(turn);
    return [speaker === undefined ? turn.author : names.labelOf(speaker)];
  });
  return [...new Set(labels)];
}
