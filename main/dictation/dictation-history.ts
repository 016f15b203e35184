import type { CleanupLevel } from '../account/dictation/account-settings.ts';
import type { DictationSource, DictationTrigger } from './dictation-state.ts';

/** A past dictation. Times are milliseconds of the epoch. */
export interface DictationHistoryRow {
  id: string;
  startedAt: number;
  endedAt: number;
  source: DictationSource;
  trigger: DictationTrigger;
  /** As it was heard, and as it was delivered. */
  raw: string;
  text: string;
  inserted: boolean;
  status: 'inserted' | 'copied' | 'empty' | 'failed' | 'saved' | 'incomplete' | 'cancelled';
  cleanup: CleanupLevel;
  hasAudio: boolean;
  audioUntil: number | null;
  durationMs: number;
  words: number;
  timings: { readonly [step: string]: number };
}

export interface HistoryQuery {
  limit?: number;
  cursor?: string;
  /** Only dictations that ended earlier, in place of those after a cursor. */
  before?: number;
}

export interface HistoryPage {
  rows: DictationHistoryRow[];
  /** The cursor of the next page. */
  next?: string;
}

/** Where the text of a dictation that is tried again goes. */
export const REPLAY_TARGETS = ['clipboard', 'focus'] as const;
export type ReplayTarget = (typeof REPLAY_TARGETS)[number];
