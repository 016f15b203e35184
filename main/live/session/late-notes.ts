/**
 * What is typed beside a meeting and no End takes along: the last words of a field when the session takes its place, and
 * all notes of a meeting that the back end refused to follow. They go to the session that the upload came to.
 */
import { describeError } from '../../account/back-end/quarro-api-error.ts';
import { oneAtATime } from '../../base/one-at-a-time.ts';
import type { LiveSessionView } from './live-view.ts';
import { fits } from './pending.ts';
import type { LiveSessionDeps } from './writer-state.ts';
import { isRefusal } from './writes.ts';

const RETRY_MS = [10_000, 60_000, 600_000];

export type TypedNotes = Pick<LiveSessionView, 'meetingId' | 'owner' | 'notes'>;

interface NotedSession {
  id: string;
  /** Of the notes that it has, or is about to get. */
  rev: number;
}

type LateNotesDeps = Pick<LiveSessionDeps, 'api' | 'notes' | 'schedule' | 'log'>;

export function createLateNotes({ api, notes: wordsNow, schedule, log }: LateNotesDeps) {
  const sessions = new Map<string, NotedSession>();
  /** By meeting: what was last typed, until the meeting has a session. */
  const waiting = new Map<string, TypedNotes>();
  const inTurn = oneAtATime();

  function changed({ meetingId, owner, notes }: TypedNotes): void {
    const session = sessions.get(meetingId);
    if (!session) waiting.set(meetingId, { meetingId, owner, notes });
    else if (notes.rev > session.rev && fits(notes)) {
      session.rev = notes.rev;
      void send({ meetingId, owner, notes }, session);
    }
  }

  async function send(typed: TypedNotes, session: NotedSession, failures = 0): Promise<void> {
    const { meetingId, owner, notes } = typed;
    try {
      // Each write has the whole text: an older one must not land last, and none goes out where a newer one waits.
      await inTurn(async () => {
        // Words that were corrected in the session are there already.
        const isNewest = session.rev === notes.rev && (wordsNow(meetingId) ?? notes.text) === notes.text;
        if (isNewest) await api(owner).putYourNotes(session.id, notes.text);
      });
    } catch (failure) {
      log(`[live-session] the last notes were not written (${describeError(failure)})`);
      const wait = isRefusal(failure) ? undefined : RETRY_MS[failures];
      if (wait !== undefined) schedule(() => void send(typed, session, failures + 1), wait);
    }
  }

  return {
    changed,
    /** The meeting has this session now, with the notes up to this revision. */
    uploaded(meetingId: string, id: string, rev = sessions.get(meetingId)?.rev, last?: TypedNotes): void {
      const typed = waiting.get(meetingId) ?? last;
      sessions.set(meetingId, { id, rev: rev ?? 0 });
      waiting.delete(meetingId);
      if (typed) changed(typed);
    },
  };
}
