import type { SessionNote } from '../../../main/library/records/session-detail.ts';
import { MAX_LIVE_NOTES_BYTES } from '../../../main/live/notes/notes-limit.ts';
import { splitYourNotes } from '../../kit/notes/own-notes.ts';
import { ownTextOf } from '../../notes/own/own-text.ts';

type Notes = readonly Pick<SessionNote, 'text'>[];

/** Longer notes never reach the session: what it has of them ends where they were still short enough. */
export function fitSession(typed: string): boolean {
  return new TextEncoder().encode(typed).length <= MAX_LIVE_NOTES_BYTES;
}

/** The session's notes have taken in all that was typed during the meeting. */
export function holdTyped(notes: Notes, typed: string): boolean {
  return fitSession(typed) && ownWordsIn(notes) !== undefined;
}

/** What was typed as it reads now: where the notes hold it, it may have been changed since, on any device. */
export function typedNow(notes: Notes, typed: string): string {
  return (holdTyped(notes, typed) && ownWordsIn(notes)) || typed;
}

function ownWordsIn(notes: Notes): string | undefined {
  const [own] = notes.flatMap(({ text = '' }) => splitYourNotes(text).own ?? []);
  return own && ownTextOf(own).text;
}
