import type { Scheduled } from '../../base/schedule.ts';
import type { ScribeConnection } from '../scribe/scribe-connection.ts';
import type { MixedFrame } from './mixer.ts';

/** One connection of a meeting, with what was sent on it and what of that came back as words. */
export interface Link {
  /** Counted from 1 through the meeting. */
  number: number;
  connection: ScribeConnection;
  /** Its session redacts, and only finished words are redacted: nothing of it is shown grey. */
  hidesGrey: boolean;
  speech: SpeechMarks;
  /** Sent, and not answered with words yet: these go again when the connection breaks. */
  pending: MixedFrame[];
  /** The end of the last speech for which `pending` had no room. */
  tailTrimmedMs?: number;
  streamedMs: number;
  replayedMs: number;
  /** It brought words. */
  progressed: boolean;
  pacer?: Scheduled;
}

/** Where on the meeting's timeline the last frame of each kind ended. */
export interface SpeechMarks {
  heardThroughMs?: number;
  micThroughMs?: number;
  callThroughMs?: number;
  sentThroughMs?: number;
  replayedThroughMs?: number;
  finishedThroughMs?: number;
  /** Grey words were on show when it was asked to finish, and no line has come since. */
  shown?: boolean;
  /** While it finishes: its last partial had words. */
  partialWords?: boolean;
  /** The starts of the frames of speech that were unanswered when it was asked to finish. */
  unfinishedMs?: number[];
}
