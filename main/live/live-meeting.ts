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
