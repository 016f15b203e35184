/** The meeting that is being captured, or the last one while nothing took its place. */
export interface LiveMeeting {
  meetingId: string;
  appName: string;
  startedAt: string;
  state: 'live' | 'reconnecting' | 'ended';
  paused: boolean;
  /** How long the pauses lasted that are over (milliseconds). */
  pausedMs: number;
  /** When the present pause began. */
  pausedAt?: string;
  /** The same list for as long as no line changes, and the same record for a line that didn't. */
  lines: LiveLine[];
  /** Words that may still change. */
  partial: string;
  notes: string;
  /** Grows with every change of the notes; a change names the one it was made on. */
  notesRev: number;
  /** Live text is being made. */
  liveText: boolean;
  /** The account's language, where live text doesn't follow it. */
  liveTextUnavailable?: string;
  liveTextDown?: true;
  endedAt?: string;
  sessionId?: string;
  /** The newest line that the user read in the floating panel. */
  panelSeenThrough?: string;
}

/** Times are milliseconds from the meeting's first sound, without its pauses. */
export interface LiveLine {
  id: string;
  /** "You", or "Speaker" and a number; empty until it is known. */
  who: string;
  text: string;
  startMs: number;
  endMs: number;
  entities?: EntitySpan[];
}

/** A name or number in a line: offsets into its text. */
export interface EntitySpan {
  start: number;
  end: number;
  type: string;
}

export type LiveTextState = 'on' | 'off' | 'reconnecting' | 'unavailable';

/** What the pill and the panel show of the live text. */
export interface LivePanelUpdate {
  meetingId: string;
  /** The newest lines, and after them the grey one. */
  lines: LivePanelLine[];
  liveText: LiveTextState;
  /** The name of the language that makes live text unavailable. */
  language?: string;
  /** The person chose the transcript after the meeting: for this one, or for all. */
  switched?: 'meeting' | 'always';
  /** Much has been said without a word coming back. */
  hint?: true;
}

export interface LivePanelLine {
  id: string;
  speaker: string;
  text: string;
  /** Milliseconds since the epoch. The grey line has no times. */
  startAt?: number;
  endAt?: number;
  partial?: true;
}
