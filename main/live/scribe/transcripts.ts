/** Everything that the service says about the words of one connection, on its way to becoming events. */
import { present } from '../../base/values/stored-values.ts';
import type { Spellings } from '../text/turns.ts';
import type { FinalCommit, PauseCommits } from './commits.ts';
import type { ConnectionContext } from './connection-context.ts';
import type { FinishedSegment } from './finished-segment.ts';
import { createPartials, type Partials } from './partials.ts';
import type { Companions } from './requests.ts';
import type { ConnectionStats } from './scribe-events.ts';
import { createSegments } from './segments.ts';
import {
  type CommittedTranscript,
  type CompanionMessage,
  isTimed,
  meetingMs,
  type PartialTranscript,
} from './server-messages.ts';

const TURN_END_PROBABILITY = 0.9;

export interface TranscriptsDeps {
  companions: Companions;
  spellings: Spellings;
  pauseCommits: PauseCommits;
  finalCommit: FinalCommit;
  isFinishing: () => boolean;
  speechThrough: () => number;
}

export interface Transcripts extends Pick<Partials, 'hasWords' | 'replay'> {
  receive: (message: PartialTranscript | CommittedTranscript | CompanionMessage) => void;
  /** Hands on the segments that still wait, with what they have. */
  close: () => void;
}

export function createTranscripts(context: ConnectionContext, deps: TranscriptsDeps): Transcripts {
  const { companions, spellings, pauseCommits, finalCommit, speechThrough } = deps;
  const { stats, emit, now } = context;
  // Read anew at each use, since the context may have no offset yet when this is built. Until then
  // it counts as 0.
  const offsetMs = () => context.offsetMs ?? 0;
  const segments = createSegments({ companions, spellings, offsetMs });
  // No deadline means that no committed segment is waiting. While one is, partials must not settle
  // lines of their own, which would come ahead of it.
  const canSettle = () => !deps.isFinishing() && segments.nextDeadline() === undefined;
  const partials = createPartials(context, { companions, canSettle, speechThrough });
  const companionWait = context.timer();
  const numbered = new Set<string>();
  /** How much of the audio has become lines. */
  let finishedMs = 0;

  /** Words that are lines already would be shown again, and settle as sentences a second time. */
  function isLate({ words }: PartialTranscript): boolean {
    const last = words.findLast(isTimed);
    // Both sides are milliseconds from the connection's start, without the meeting's offset. With
    // lines up to 3500, a partial whose last word ends at 3.5 s is late and one ending at 3.6 s is
    // not. Before the first finished segment nothing is late.
    return last !== undefined && finishedMs > 0 && meetingMs(0, last.end) <= finishedMs;
  }

  function hear(partial: PartialTranscript): void {
    if (isLate(partial)) return;
    if ((partial.turnProbability ?? 0) >= TURN_END_PROBABILITY) {
      stats.turnEnds++;
      // Any entry with an end will do here, not just a timed word. If there is none, the turn is
      // taken to reach to the end of the audio so far.
      const end = partial.words.findLast((word) => word.end !== undefined)?.end;
      if (stats.turnPrediction) pauseCommits.committedThrough(end === undefined ? stats.audioMs : end * 1000);
    }
    partials.hear(partial);
  }

  function commit(transcript: CommittedTranscript): void {
    finalCommit.transcriptCame(transcript);
    // Taken before the segment is opened, because the segment keeps this prefix and its tail is
    // what settling shows in place of the committed text.
    const frozen = partials.committed();
    const finished = segments.receive(transcript, now(), frozen);
    // settle emits the settling text only when something finished. A commit that must wait for
    // companions changes that text too, so it is announced here; either way one such event goes
    // out.
    if (finished.length === 0) emit({ type: 'settling', text: segments.settling() });
    settle(finished);
  }

  /** The same words under the same number would be said twice, or give their times to a later "Yes." */
  function isRepeated(message: CommittedTranscript | CompanionMessage): boolean {
    // The key's presence decides, not its value. Messages without a number pass each time, so a
    // second unnumbered "Yes." is heard as new speech.
    if (!('segmentIndex' in message) || !message.text.trim()) return false;
    // The type belongs to the key because a commit and its diarized transcript share number and
    // text, and the second would otherwise be thrown away.
    const key = `${message.type} ${message.segmentIndex} ${message.text}`;
    if (numbered.has(key)) return true;
    numbered.add(key);
    return false;
  }

  function settle(finished: readonly FinishedSegment[]): void {
    for (const segment of finished) handOn(segment);
    if (finished.length > 0) emit({ type: 'settling', text: segments.settling() });
    // The oldest deadline is enough, since segments finish from the front. With two opened at 0
    // and 500, the timer is set for 2000, and the settle it runs sets it for 2500 if the second
    // still waits.
    const deadline = segments.nextDeadline();
    if (deadline === undefined) {
      companionWait.cancel();
      finalCommit.allSettled();
    } else companionWait.set(() => settle(segments.expire(now())), Math.max(0, deadline - now()));
  }

  // Counts the segment and reports it to the final commit before looking at its end, so a dropped
  // one is included in both.
  function handOn(segment: FinishedSegment): void {
    const { turns, displayTurns, endMs } = segment;
    count(stats, segment);
    finalCommit.segmentFinished(segment);
    if (endMs === undefined) {
      stats.dropped++;
      emit({ type: 'dropped' });
      return;
    }
    // A time beyond the audio is a wrong one, and must not make all that follows look late.
    if (endMs - offsetMs() <= stats.audioMs) finishedMs = endMs - offsetMs();
    // endMs lies on the meeting's timeline, while partials and pause commits reckon from the
    // connection's start: 4500 at an offset of 1000 is 3500 here. The event below keeps the
    // meeting's time.
    partials.finishedAt(endMs - offsetMs());
    pauseCommits.committedThrough(endMs - offsetMs());
    emit(present({ type: 'turns', turns, displayTurns, finishedThroughMs: endMs }));
  }

  return {
    hasWords: partials.hasWords,
    replay: partials.replay,
    receive(message) {
      if (message.type === 'partial_transcript') hear(message);
      else if (isRepeated(message)) return;
      else if (message.type === 'committed_transcript') commit(message);
      else settle(segments.receive(message, now()));
    },
    close() {
      // Goes straight to handOn and not through settle, so neither a settling event nor allSettled
      // follows.
      for (const segment of segments.close()) handOn(segment);
    },
  };
}

function count(stats: ConnectionStats, { language, transforms }: FinishedSegment): void {
  stats.segments++;
  if (language && !stats.languages.includes(language)) stats.languages.push(language);
  if (transforms.edit === 'applied') stats.edits++;
  if (transforms.edit === 'kept_verbatim') stats.editsKept++;
  if (transforms.redactionMismatch) stats.redactionMismatches++;
  if (transforms.redactionFallback) stats.redactionFallbacks++;
}
