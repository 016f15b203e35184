/** The detail of a recording: its row, its log and its notes. So many are kept, and the recent ones fetched ahead. */
import { describeError } from '../../account/back-end/quarro-api-error.ts';
import type { SessionRecord } from '../../conversation/events/session-record.ts';
import { forgetLog, isLogHeld, removeLog } from '../events/event-log.ts';
import { followed, syncEvents } from '../events/event-sync.ts';
import { refreshFileTexts } from '../files/file-texts.ts';
import { noteFilesOf } from '../files/session-files.ts';
import { leastRecentlyUsed } from '../least-recently-used.ts';
import { serve } from '../mirror/list-sync.ts';
import { newestFirst } from '../mirror/newest-first.ts';
import { readThrough, refreshLater } from '../mirror/refreshes.ts';
import { announce, assertCurrent, background, type LibraryScope } from '../mirror/scope.ts';
import { workThrough } from '../mirror/workers.ts';
import { droppingIfGone } from './drop-session.ts';
import { refreshSession } from './session-rows.ts';

const DETAIL_LIMIT = 200;
const PREFETCH_WINDOW_MS = 30 * 24 * 60 * 60 * 1000;
const PREFETCH_CONCURRENCY = 3;

/**
 * While a pull of the session runs, that goes round once more: whoever asks may have heard of news which it has passed
 * already. Where there are none, the second round asks the back end nothing.
 */
export function refreshDetail(scope: LibraryScope, sessionId: string): Promise<void> {
  const { detailSyncs } = scope;
  const running = detailSyncs.get(sessionId);
  if (running) {
    running.again = true;
    return running.done;
  }
  const rounds = { again: true, done: Promise.resolve() };
  detailSyncs.set(sessionId, rounds);
  rounds.done = pullInRounds(scope, sessionId, rounds);
  return rounds.done;
}

async function pullInRounds(scope: LibraryScope, sessionId: string, rounds: { again: boolean }) {
  try {
    while (rounds.again) {
      rounds.again = false;
      await pullDetail(scope, sessionId).catch((failure) => {
        if (!rounds.again) throw failure;
      });
    }
  } finally {
    // In one step with the last look at `again`: nobody may join a pull that has ended.
    scope.detailSyncs.delete(sessionId);
  }
}

export function readDetail<Answer>(
  scope: LibraryScope,
  sessionId: string,
  answer: () => Answer,
): Promise<Answer> {
  const isHeld = scope.sessions.get(sessionId) !== undefined && isLogHeld(scope, sessionId);
  return readThrough(scope, `detail ${sessionId}`, isHeld, () => refreshDetail(scope, sessionId), answer);
}

async function pullDetail(scope: LibraryScope, sessionId: string): Promise<void> {
  if (!scope.sessions.get(sessionId))
    await droppingIfGone(scope, sessionId, refreshSession(scope, sessionId));
  const session = scope.sessions.get(sessionId);
  if (!session) return;
  const [log, notesChanged] = await Promise.allSettled([
    detailMoved(scope, session) && syncEvents(scope, sessionId),
    refreshNotes(scope, sessionId),
  ]);
  assertCurrent(scope);
  if (log.status === 'fulfilled' && scope.sessions.truth(sessionId)) {
    const used = scope.usedNow(scope.details.all().values());
    scope.details.save([[sessionId, { updated: session.updateTime, used }]]);
    boundDetails(scope);
  }
  // Also beside a log that couldn't be read: they are kept by now, and no later pull would find them new.
  if (notesChanged.status === 'fulfilled' && notesChanged.value)
    announce(scope, { kind: 'events', sessionId });
  if (log.status === 'rejected') throw log.reason;
}

function detailMoved(scope: LibraryScope, { id, updateTime }: SessionRecord): boolean {
  const stamp = scope.details.get(id);
  return !isLogHeld(scope, id) || !stamp || stamp.updated !== updateTime;
}

/** A transcript is worth showing without its notes. */
async function refreshNotes(scope: LibraryScope, sessionId: string): Promise<boolean> {
  try {
    await serve(scope, 'files');
    if (!scope.sessions.get(sessionId)) return false;
    return await refreshFileTexts(scope, noteFilesOf(scope, sessionId));
  } catch (failure) {
    console.error('[library] reading notes failed:', describeError(failure));
    refreshLater(scope, `notes ${sessionId}`, () => refreshDetail(scope, sessionId), failure);
    return false;
  }
}

function boundDetails(scope: LibraryScope): void {
  const { details, detailSyncs, eventSyncs, learning } = scope;
  if (details.all().size <= DETAIL_LIMIT) return;
  const inUse = new Set([...followed(scope), ...detailSyncs.keys(), ...eventSyncs.keys(), ...learning]);
  const dropped = leastRecentlyUsed(details.all(), inUse, DETAIL_LIMIT);
  for (const id of dropped) {
    forgetLog(scope, id);
    background(removeLog(scope, id));
  }
  details.remove(dropped);
  scope.activitySynced.remove(dropped);
}

export function prefetchDetails(scope: LibraryScope): Promise<void> {
  const from = new Date(scope.deps.now() - PREFETCH_WINDOW_MS).toISOString();
  const recent = [...scope.sessions.items().values()].filter(
    ({ sessionType, createTime = '' }) => sessionType === 'recording' && createTime >= from,
  );
  const moved = newestFirst(recent, ({ createTime }) => createTime)
    .slice(0, DETAIL_LIMIT)
    .filter((session) => detailMoved(scope, session));
  return workThrough(scope, moved, {
    count: PREFETCH_CONCURRENCY,
    work: ({ id }) => refreshDetail(scope, id),
    complaint: '[library] prefetching a session failed:',
  });
}
