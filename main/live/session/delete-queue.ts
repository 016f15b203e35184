/**
 * The sessions of discarded meetings. Each is hidden at once and stays queued, across restarts, until the back end
 * has deleted it or refused for good.
 */
import { describeError } from '../../account/back-end/quarro-api-error.ts';
import type { Scheduled } from '../../base/schedule.ts';
import { sessionDraft } from './meeting-title.ts';
import type { LiveSessionRecord, Writer } from './writer-state.ts';

const DELETE_RETRY_MS = [10_000, 30_000, 120_000];
const LONGEST_DELETE_RETRY_MS = 600_000;

export interface DeleteQueue {
  queueDelete: (sessionId: string, owner: string) => void;
  /** Queues the sessions that a discarded meeting is known to have, if any, and removes its record. */
  queueDiscard: (meetingId: string, record: LiveSessionRecord) => void;
  drain: () => void;
  pause: () => void;
  resume: () => void;
}

export function createDeleteQueue(writer: Writer): DeleteQueue {
  const { records, deletes, rows, log } = writer;
  let isPaused = false;
  let isRunning = false;
  let failures = 0;
  let retry: Scheduled | undefined;

  function add(sessionId: string, owner: string): void {
    rows.hide(owner, sessionId);
    deletes.set(sessionId, owner);
    failures = 0;
  }

  /** Answers whether it is queued. */
  function queueDiscard(meetingId: string, { owner, sessionId, late, off }: LiveSessionRecord): boolean {
    // One that was refused has none to ask for.
    if (!sessionId && !late && !off) return false;
    try {
      for (const each of [sessionId, late]) if (each) add(each, owner);
      records.delete(meetingId);
      return true;
    } catch (failure) {
      return notQueued(failure);
    }
  }

  function notQueued(failure: unknown): false {
    log(`[live-session] a discard is not queued yet (${describeError(failure)})`);
    return false;
  }

  function drain(): void {
    if (isRunning || isPaused) return;
    retry?.cancel();
    isRunning = true;
    void run();
  }

  /** Reads the files again before each step, and so takes up what is discarded meanwhile. */
  async function run(): Promise<void> {
    const taken = new Set<string>();
    const tried = new Set<string>();
    let hasFailed = false;
    try {
      while (!isPaused) {
        const discard = Object.entries(records.all()).find(
          ([id, record]) => !taken.has(id) && isDue(id, record),
        );
        const queued = Object.entries(deletes.all()).find(([id]) => !tried.has(id));
        if (discard) {
          taken.add(discard[0]);
          if (!(await resolveDiscard(...discard))) hasFailed = true;
        } else if (queued) {
          tried.add(queued[0]);
          if (!(await deleteOne(...queued))) hasFailed = true;
        } else break;
      }
    } catch (failure) {
      log(`[live-session] cleanup metadata is not readable (${describeError(failure)})`);
      hasFailed = true;
    }
    isRunning = false;
    if (!hasFailed || isPaused) return;
    retry = writer.schedule(drain, DELETE_RETRY_MS[failures++] ?? LONGEST_DELETE_RETRY_MS);
  }

  function isDue(meetingId: string, { discarded, sessionId, late }: LiveSessionRecord): boolean {
    if (!discarded || writer.creating.has(meetingId)) return false;
    const session = sessionId ?? late;
    return session === undefined || deletes.get(session) === undefined;
  }

  /** A request that was never answered may have made a session all the same. Asking again by its key finds out. */
  async function resolveDiscard(meetingId: string, record: LiveSessionRecord): Promise<boolean> {
    if (record.sessionId || record.late || record.off) return queueDiscard(meetingId, record);
    try {
      const startedAt = record.status.startedAt ?? new Date(writer.now()).toISOString();
      const draft = sessionDraft(writer.platform, { ...record.status, meetingId, startedAt });
      const { id } = await writer.api(record.owner).createLiveSession(draft);
      return queueDiscard(meetingId, { ...record, sessionId: id });
    } catch (failure) {
      return notQueued(failure);
    }
  }

  /** Answers whether the session has left the queue. */
  async function deleteOne(sessionId: string, owner: string): Promise<boolean> {
    try {
      const results = await writer.api(owner).deleteSessions([sessionId]);
      const status = results.find((result) => result.sessionId === sessionId)?.status;
      if (!status || isTransient(status)) return false;
      deletes.delete(sessionId);
      if (status === 200 || status === 404) rows.gone(owner, sessionId);
      else {
        rows.restore(owner, sessionId);
        writer.deleteRefused();
      }
      return true;
    } catch (failure) {
      log(`[live-session] a discarded session is not deleted yet (${describeError(failure)})`);
      return false;
    }
  }

  return {
    queueDelete(sessionId, owner) {
      add(sessionId, owner);
      drain();
    },
    queueDiscard,
    drain,
    pause() {
      isPaused = true;
      retry?.cancel();
    },
    resume() {
      isPaused = false;
      failures = 0;
      try {
        for (const [sessionId, owner] of Object.entries(deletes.all())) rows.hide(owner, sessionId);
      } catch (failure) {
        log(`[live-session] queued deletes are not readable (${describeError(failure)})`);
      }
      drain();
    },
  };
}

function isTransient(status: number): boolean {
  return status === 408 || status === 429 || status >= 500;
}
