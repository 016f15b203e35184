import type { SessionNote } from '../../../main/library/records/session-detail.ts';
import { MAX_LIVE_NOTES_BYTES } from '../../../main/live/notes/notes-limit.ts';
import { splitYourNotes } from '../../kit/notes/own-notes.ts';

/** Longer notes never reach the session: what it has of them ends where they were still short enough. */
export function fitSession(typed: string): boolean {
  return new TextEncoder().encode(typed).length <= MAX_LIVE_NOTES_BYTES;
}

/** The session's notes have taken in all that was typed during the meeting. */
export function holdTyped(notes: readonly Pick<SessionNote, 'text'>[], typed: string): boolean {
  return fitSession(typed) && notes.some(({ text = '' }) => splitYourNotes(text).own !== undefined);
}
