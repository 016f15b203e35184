/** What the live log says of a connection that closed. It counts and never quotes: no word of a meeting is in it. */
import type { ScribeClose } from '../scribe/outcomes.ts';
import type { ConnectionStats } from '../scribe/scribe-events.ts';

/**
 * Counts that matter only when they occur are written as a condition and a text, so a zero leaves
 * false in the list and filter(Boolean) takes it out. The fixed parts stay even at zero, and a
 * missing session or language shows as '-'.
 */
export function closeLine(
  number: number,
  { outcome, reason }: ScribeClose,
  stats: ConnectionStats,
  replayedMs: number,
): string {
  // Rounds to whole seconds: 1499 ms is logged as 1 s and 1500 ms as 2 s.
  const seconds = (milliseconds: number) => Math.round(milliseconds / 1000);
  const takenBack = `Scribe ${stats.scribeTakenBack}, ${stats.scribeShorter} only shorter`;
  const parts = [
    `connection ${stats.connectionId}`,
    `session ${stats.sessionId ?? '-'}`,
    `${seconds(stats.audioMs)} s of audio`,
    `${seconds(replayedMs)} s replayed`,
    `${stats.segments} segments`,
    `${stats.dropped} dropped`,
    `${stats.turnEnds} turn ends`,
    `grey text ${stats.greyChanges} changes (${stats.greyTakenBack} taking words back, ${stats.greyHeld} held; ${takenBack})`,
    `languages ${stats.languages.join(',') || '-'}`,
    stats.pauseCommits > 0 && `${stats.pauseCommits} commits at a pause`,
    stats.unknown.length > 0 && `unknown ${stats.unknown.join(',')}`,
    ...transformsOf(stats),
  ];
  return `[live] connection ${number} closed: ${outcome} (${reason}); ${parts.filter(Boolean).join(', ')}`;
}

/**
 * Gives false for each count at zero, which closeLine() filters out. With edits at 2 and the
 * others at 0, only '2 edited' reaches the log.
 */
function transformsOf({ edits, editsKept, redactionMismatches, redactionFallbacks }: ConnectionStats) {
  return [
    edits > 0 && `${edits} edited`,
    editsKept > 0 && `${editsKept} edits set aside`,
    redactionMismatches > 0 && `${redactionMismatches} redactions unlike Scribe's`,
    redactionFallbacks > 0 && `${redactionFallbacks} redacted whole`,
  ];
}
