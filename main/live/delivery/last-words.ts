/**
 * A connection that was asked for its last words may close without saying that it gave them. Whether speech was still
 * under way then decides if the live lines can stand for the meeting, or the recording must be transcribed.
 */
import type { ConnectionStats } from '../scribe/scribe-events.ts';
import type { SpeechMarks } from './link.ts';
import { FRAME_MS } from './mixer.ts';
import { REPLAY_BURST_MS } from './sender.ts';

/** Where the service predicts turns, sound this near to its last words belongs to them. */
const WORD_TAIL_MS = 300;

export function judgeLastWords(reason: string, marks: SpeechMarks, stats: ConnectionStats) {
  const quietAfterWords = stats.turnPrediction ? WORD_TAIL_MS : stats.vadSilenceMs;
  // A service that is still working through a replay hasn't heard the end, whatever its partial says.
  const behindReplay = (before(marks, marks.replayedThroughMs) ?? REPLAY_BURST_MS) < REPLAY_BURST_MS;
  const byWords = reason === 'commit_unattributed' && !behindReplay;
  return {
    wordsLeft: byWords ? marks.partialWords === true : underWay(marks, quietAfterWords),
    evidence: evidenceOf(byWords, marks, stats, quietAfterWords),
  };
}

function underWay({ shown, heardThroughMs, finishedThroughMs }: SpeechMarks, quietMs: number): boolean {
  if (shown) return true;
  if (heardThroughMs === undefined) return false;
  return finishedThroughMs === undefined || heardThroughMs - finishedThroughMs > quietMs;
}

function evidenceOf(byWords: boolean, marks: SpeechMarks, stats: ConnectionStats, quietMs: number): string {
  const replay = before(marks, marks.replayedThroughMs);
  const ago = (mark: number | undefined) => {
    const milliseconds = before(marks, mark);
    return milliseconds === undefined ? 'none' : `${milliseconds} ms`;
  };
  return [
    byWords ? "judged by Scribe's words" : 'judged by sound',
    `words not yet lines: ${marks.shown ? 'yes' : 'no'}`,
    `Scribe's partial at the close: ${marks.partialWords ? 'words' : 'none'}`,
    soundOf(marks, quietMs),
    replay === undefined ? 'replay: none' : `replay: ended ${replay} ms before the commit`,
    `last sound before the commit: mic ${ago(marks.micThroughMs)}, call audio ${ago(marks.callThroughMs)}`,
    answersOf(stats),
  ].join('; ');
}

function soundOf({ heardThroughMs, finishedThroughMs, unfinishedMs = [] }: SpeechMarks, quietMs: number) {
  if (heardThroughMs === undefined) return 'no sound';
  if (finishedThroughMs === undefined) return `sound with no words finished (${unfinishedMs.length} frames)`;
  const past = unfinishedMs.filter((start) => start + FRAME_MS > finishedThroughMs + quietMs).length;
  const distance = heardThroughMs - finishedThroughMs;
  return `sound to ${distance} ms past the last finished words, against ${quietMs} ms of silence (${past} frames past it)`;
}

function answersOf({ answers }: ConnectionStats): string {
  if (!answers) return 'no commit went';
  const { count, worded, nearestMs } = answers;
  const nearest = nearestMs === undefined ? '' : `, the nearest ending ${nearestMs} ms before it`;
  return `${count} answers after the commit, ${worded} with words${nearest}`;
}

/** How long before the end of the audio a mark lies. */
function before({ sentThroughMs }: SpeechMarks, mark: number | undefined): number | undefined {
  return sentThroughMs === undefined || mark === undefined ? undefined : sentThroughMs - mark;
}
