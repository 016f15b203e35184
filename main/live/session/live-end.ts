import type { LiveStatus, MicSpanPair } from './live-view.ts';

/**
 * How a meeting's live session ends. Nothing: there is none, and the recording goes up as any other. "deleted": its
 * owner deleted it, and nothing of the meeting goes up.
 */
export type LiveEnd = LiveSessionEnd | 'deleted' | undefined;

export interface LiveSessionEnd {
  /** Absent when the request that makes the session was never answered. */
  sessionId?: string;
  status: LiveStatus;
  endedAt: string;
  /** Of a live transcript: it holds the whole meeting, so the recording needs no transcription. */
  delivered?: boolean;
  micSpans?: MicSpanPair[];
  /** Writes what is still pending, and fails when lines remain. */
  flush: () => Promise<void>;
}

/** What the end needs to know of a meeting that was recorded. */
export interface EndedMeeting {
  meetingId: string;
  /** A date, or milliseconds since the epoch. */
  startedAt: Date | number;
  audio: { durationSeconds: number };
}
