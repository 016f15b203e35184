/** What a connection to the realtime speech service tells its owner. Times are on the meeting's timeline. */
import type { ScribeTurn } from '../text/turns.ts';
import type { ScribeClose } from './outcomes.ts';

export interface PartialEvent {
  type: 'partial';
  /** As the service sent it. */
  text: string;
  /** What to show of it. */
  steady: string;
  speaker?: string;
  /** A committed transcript emptied the grey line. */
  commit?: true;
}

export interface SentenceEvent {
  type: 'sentence';
  text: string;
  startMs: number;
  endMs: number;
  speaker?: string;
}

export interface TurnsEvent {
  type: 'turns';
  turns: ScribeTurn[];
  /** Where sentences were shown early: the turns of what remains. */
  displayTurns?: ScribeTurn[];
  finishedThroughMs: number;
}

export type ScribeEvent =
  | { type: 'ready'; sessionId?: string }
  | PartialEvent
  | SentenceEvent
  /** Committed words that wait for their times and speakers. */
  | { type: 'settling'; text: string }
  | TurnsEvent
  /** Two of the service's speakers turned out to be one. */
  | { type: 'relabel'; from: string; to: string }
  /** Committed words for which no times came. */
  | { type: 'dropped' }
  | { type: 'notice'; kind: 'warning' | 'input_error' }
  /** Always the last. */
  | ({ type: 'closed' } & ScribeClose);

/** What a connection counts, for the log of its close. */
export interface ConnectionStats {
  connectionId: string;
  sessionId?: string;
  audioMs: number;
  segments: number;
  dropped: number;
  turnEnds: number;
  greyChanges: number;
  greyTakenBack: number;
  greyHeld: number;
  /** Partials that didn't go on from the one before, and of those the ones that were only shorter. */
  scribeTakenBack: number;
  scribeShorter: number;
  languages: string[];
  warnings: number;
  inputErrors: number;
  /** The types of messages that nobody here knows. */
  unknown: string[];
  vadSilenceMs: number;
  turnPrediction: boolean;
  pauseCommits: number;
  edits: number;
  editsKept: number;
  redactionMismatches: number;
  redactionFallbacks: number;
  /** The committed transcripts that came after the final commit. */
  answers?: { count: number; worded: number; nearestMs?: number };
}

const DEFAULT_VAD_SILENCE_MS = 1500;

export function emptyStats(connectionId: string, turnPrediction: boolean): ConnectionStats {
  return {
    connectionId,
    audioMs: 0,
    segments: 0,
    dropped: 0,
    turnEnds: 0,
    greyChanges: 0,
    greyTakenBack: 0,
    greyHeld: 0,
    scribeTakenBack: 0,
    scribeShorter: 0,
    languages: [],
    warnings: 0,
    inputErrors: 0,
    unknown: [],
    vadSilenceMs: DEFAULT_VAD_SILENCE_MS,
    turnPrediction,
    pauseCommits: 0,
    edits: 0,
    editsKept: 0,
    redactionMismatches: 0,
    redactionFallbacks: 0,
  };
}
