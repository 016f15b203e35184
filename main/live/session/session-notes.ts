/**
 * How far a meeting's notes have come. Two numbers beside their text say it, also after a restart: `notesRev` grows with
 * every change, and `sentNotesRev` is the one that the meeting's session has. They go there with the writes of the running
 * meeting and with its End. What is typed after that, or beside a meeting that the back end refused to follow, goes by
 * itself.
 */
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { describeError } from '../../account/back-end/quarro-api-error.ts';
import { oneAtATime } from '../../base/one-at-a-time.ts';
import type { Schedule } from '../../base/schedule.ts';
import { type MeetingNotes, revisionOf } from '../notes/notes-files.ts';
import { MAX_LIVE_NOTES_BYTES } from '../notes/notes-limit.ts';
import { isRefusal } from './writes.ts';

const RETRY_MS = [10_000, 60_000, 600_000];

export interface LiveNotes {
  rev: number;
  text: string;
}

export interface SessionNotes {
  /** None where they are more than the back end keeps. */
  of: (meetingId: string) => LiveNotes | undefined;
  /** Those that the session doesn't have. */
  unsent: (meetingId: string) => LiveNotes | undefined;
  /** The session has these now, or will never take them. */
  sent: (meetingId: string, notes: LiveNotes | undefined) => void;
  /** Writes what the session doesn't have, if anything. */
  send: (meetingId: string, sessionId: string) => Promise<void>;
  /** The same without anybody waiting for it. It is tried a few times. */
  sendSoon: (meetingId: string, sessionId: string) => void;
}

export interface SessionNotesDeps {
  notes: MeetingNotes;
  api: (owner: string) => Pick<QuarroApi, 'putYourNotes'>;
  log: (line: string) => void;
  schedule: Schedule;
}

export function createSessionNotes({ notes, api, log, schedule }: SessionNotesDeps): SessionNotes {
  const tooLong = new Set<string>();
  const inTurn = oneAtATime();

  function of(meetingId: string): LiveNotes | undefined {
    const record = notes.get(meetingId);
    if (!record) return undefined;
    const { text } = record;
    if (Buffer.byteLength(text) <= MAX_LIVE_NOTES_BYTES) return { rev: revisionOf(record), text };
    if (!tooLong.has(meetingId)) log('[live-session] the notes are over the cap: not written');
    tooLong.add(meetingId);
    return undefined;
  }

  function unsent(meetingId: string): LiveNotes | undefined {
    const record = notes.get(meetingId);
    return record && revisionOf(record) > (record.sentNotesRev ?? -1) ? of(meetingId) : undefined;
  }

  function sent(meetingId: string, taken: LiveNotes | undefined): void {
    const record = notes.get(meetingId);
    if (!record || !taken) return;
    notes.set(meetingId, { ...record, sentNotesRev: Math.max(taken.rev, record.sentNotesRev ?? 0) });
  }

  /** Each write has the whole text: an older one must not land last. */
  const send = (meetingId: string, sessionId: string) =>
    inTurn(async () => {
      const owner = notes.get(meetingId)?.owner;
      const typed = unsent(meetingId);
      if (!owner || !typed) return;
      try {
        await api(owner).putYourNotes(sessionId, typed.text);
      } catch (failure) {
        log(`[live-session] the last notes were not written (${describeError(failure)})`);
        if (!isRefusal(failure)) throw failure;
      }
      sent(meetingId, typed);
    });

  function sendSoon(meetingId: string, sessionId: string, failures = 0): void {
    send(meetingId, sessionId).catch(() => {
      const wait = RETRY_MS[failures];
      if (wait !== undefined) schedule(() => sendSoon(meetingId, sessionId, failures + 1), wait);
    });
  }

  return { of, unsent, sent, send, sendSoon };
}
