/** Characters, as a text's length counts them. */
export const TITLE_MAX = 200;
export const PROMPT_MAX = 8000;

/** A standing instruction to the product AI. */
export interface AutomationTask {
  id: string;
  title: string;
  prompt: string;
  status: 'active' | 'paused' | 'completed' | 'failed' | 'cancelled';
  scheduledAt: string | null;
  recurrence: string | null;
  nextRunAt: string | null;
  /** The zone that its clock times are meant in. */
  timezone: string;
  /** "session_notes_ready" when it runs after each session. */
  trigger: string | null;
  lastRun: AutomationRun | null;
  /** Its last run said something that the user hasn't read. */
  unread?: true;
}

export interface AutomationRun {
  sessionId: string | null;
  cardEventId: string | null;
  at: string | null;
  sourceSessionTitle?: string;
  status: 'running' | 'succeeded' | 'failed' | 'skipped';
  /** "needs_approval" when it waits for the user. */
  outcome?: string | null;
  /** How many pieces of work it offered, and how many were started. */
  offered?: number | null;
  started?: number | null;
}

/** The run of one automation on one session. */
export interface SessionRun extends Pick<AutomationRun, 'status' | 'outcome'> {
  /** The automation. */
  taskId: string;
  title: string;
  readonly [field: string]: unknown;
}

/** The only event that an automation can wait for. */
export const AUTOMATION_TRIGGER = 'session_notes_ready';

/** After each session, once at a clock time, or again and again. */
export type AutomationTiming =
  { trigger: typeof AUTOMATION_TRIGGER } | { at: string } | { recurrence: string };

export type AutomationInput = { prompt: string; title?: string; timezone: string } & AutomationTiming;

export interface AutomationPatch {
  title?: string;
  prompt?: string;
  at?: string;
  recurrence?: string;
  timezone?: string;
}
