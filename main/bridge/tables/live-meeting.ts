import type { LiveMeeting } from '../../live/live-meeting.ts';
import { request } from './operation.ts';

export const liveMeeting = {
  get: request<() => LiveMeeting | null>(0),
  end: request<(meetingId?: string) => void>(1),
  /** The whole text, and the revision that it was made on. */
  editNotes: request<(meetingId: string, baseRev: number, text: string) => void>(3),
  addToNotes: request<(meetingId: string, lineId: string) => void>(2),
  quoteToNotes: request<(meetingId: string, text: string, at: string) => void>(3),
  setPaused: request<(paused: boolean) => void>(1),
  notesForSession: request<(sessionId: string) => string | null>(1),
};
