import type { NorivaTurn } from './noriva-turn.ts';

export const SESSION_KINDS = ['recording', 'chat'] as const;
export type SessionKind = (typeof SESSION_KINDS)[number];

/** What still happens to a recording before its notes stand. */
export type Processing =
  | { stage: 'uploading' | 'upload_failed' | 'live' | 'waiting' | 'writing_notes' }
  /** `waiting`: the meeting ended, its recording has not been taken up yet. */
  | { stage: 'transcribing'; waiting?: true }
  | { stage: 'failed'; reason: 'too_large' | 'limit' | 'generic' };

/** How far the user has read a conversation; both are absent until something replied. */
export interface ReadState {
  /** ISO time of the newest reply. */
  replyAt?: string;
  unread?: boolean;
}

/** A recording, a meeting or a chat as lists and details show it. */
export interface LibrarySession {
  /** Begins with "upload:" while the recording has no session yet. */
  id: string;
  title: string;
  status?: string;
  durationMillis?: number;
  /** All of it was measured and nobody speaks. */
  noSpeech?: true;
  createdAt?: string;
  updatedAt?: string;
  summary?: string;
  notesReady?: true;
  tags?: string[];
  /** Only recordings have one. */
  processing?: Processing;
  /** The session has a public link. */
  shared?: true;
  automationId?: string;
  /** The lines are the live ones; the recording's own transcript is still to come. */
  transcriptPreview?: { transcribing: boolean };
  /** When its live meeting ended. */
  liveEndedAt?: string;
  yourNotesEditable?: true;
  /** The user's notes changed after the summary was written. */
  yourNotesChanged?: true;
  pinned?: true;
}

/** A chat's row in its own detail. */
export interface ChatSession extends LibrarySession, ReadState {
  turn?: NorivaTurn;
}
