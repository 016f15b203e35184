export const DICTATION_SOURCES = ['mic', 'ring'] as const;
export type DictationSource = (typeof DICTATION_SOURCES)[number];

export const DICTATION_TRIGGERS = ['hold', 'handsfree', 'bar', 'ring'] as const;
export type DictationTrigger = (typeof DICTATION_TRIGGERS)[number];

/** What the dictation does now. It changes many times a second while it listens. */
export interface DictationState {
  phase: 'idle' | 'listening' | 'finishing' | 'pasting' | 'cancelled';
  source?: DictationSource;
  trigger?: DictationTrigger;
  /** The ring was pressed, nothing is recorded yet. */
  provisional?: true;
  startedAt?: number;
  elapsedMs: number;
  /** How loud it is, from 0 to 1. */
  level: number;
  warning?: 'nearLimit';
  /** Until then a cancelled dictation can be brought back. */
  undoUntil?: number;
  notice?: { kind: DictationNotice; historyId?: string };
  /** When Return is pressed for the user. */
  autoSend?: { until: number };
}

/** What can be told of a dictation, and for how many milliseconds it shows. */
export const NOTICE_MS = {
  failed: 12_000,
  incomplete: 12_000,
  noAudio: 6_000,
  micPermission: 12_000,
  password: 6_000,
  noTextField: 6_000,
  pasteFailed: 6_000,
  accessibility: 12_000,
  offline: 6_000,
  ringInterrupted: 12_000,
  ringDisconnected: 12_000,
  ringReconnected: 6_000,
  ringManual: 6_000,
};
export type DictationNotice = keyof typeof NOTICE_MS;

export const MAX_DICTATION_MS = 600_000;
/** For so long a cancelled dictation can be brought back. */
export const UNDO_MS = 3_000;

export const IDLE_STATE: DictationState = { phase: 'idle', elapsedMs: 0, level: 0 };
