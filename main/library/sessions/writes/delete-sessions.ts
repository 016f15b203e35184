/**
 * Deletes sessions. Their rows leave at once and come back when the back end keeps them; what waits in the outbox
 * for one is given up only when that is gone, so that a failed delete costs nobody their words.
 */
import { startOf } from '../../../conversation/message-list/kept-writes.ts';
import type { Library } from '../../library.ts';
import { heldWrites, openOutbox } from '../../mirror/held-writes.ts';
import { syncList } from '../../mirror/list-sync.ts';
import { assertCurrent, type LibraryScope, orNothing } from '../../mirror/scope.ts';
import { hiddenRows, inTurn, whileShowing } from '../../mirror/writes.ts';
import { dropSessions, settleMessagesTo } from '../drop-session.ts';
import { DELETING } from '../homeless-messages.ts';
import { trackWork } from './track-work.ts';

type Deletions = Pick<Library, 'deleteSessions' | 'deletion'>;

/** Whoever would send to a session waits for its delete that is under way. */
export function trackDeletions(remove: Library['deleteSessions']): Deletions {
  const { begin, ended } = trackWork();
  return {
    deleteSessions: (sessionIds) => begin(sessionIds, remove(sessionIds)),
    deletion: ended,
  };
}

/**
 * The back end takes its time for each, and the application may end before the last of many has gone. Those would come
 * back: they are noted in the outbox for as long as it takes, each with its time of change, and go with a later catch-up.
 */
export async function deleteSessions(
  scope: LibraryScope,
  ids: readonly string[],
): ReturnType<Library['deleteSessions']> {
  const rows = ids.map((id) => ({ id, value: scope.sessions.get(id)?.updateTime ?? '' }));
  const noted = orNothing(openOutbox(scope).then((outbox) => outbox.saveRecords(DELETING, rows)));
  try {
    return await remove(scope, ids);
  } finally {
    await noted;
    await orNothing(forget(scope, ids));
  }
}

/** What an earlier run or sign-in has left of them. One that somebody has used since, maybe elsewhere, stays. */
export async function deleteLeft(scope: LibraryScope): Promise<void> {
  const { sessions } = scope;
  const noted = [...(await openOutbox(scope)).records(DELETING)].filter(([id]) => !sessions.held.has(id));
  if (noted.length === 0) return;
  await syncList(scope, 'sessions');
  const left = noted.filter(([id, updateTime]) => sessions.get(id)?.updateTime === updateTime);
  if (left.length > 0) await remove(scope, idsOf(left));
  await forget(scope, idsOf(noted));
}

function idsOf(rows: readonly [id: string, updateTime: unknown][]): string[] {
  return rows.map(([id]) => id);
}

async function forget(scope: LibraryScope, ids: readonly string[]): Promise<void> {
  (await openOutbox(scope)).saveRecords(DELETING, [], ids);
}

function remove(scope: LibraryScope, ids: readonly string[]): ReturnType<Library['deleteSessions']> {
  const { sessions, deps } = scope;
  return whileShowing(scope, sessions, hiddenRows(ids), async () => {
    // A session that is still being made may get another id from the back end, or none at all.
    const serverIds = await Promise.all(ids.map((id) => deps.createSettled(id)));
    assertCurrent(scope);
    const made = [...new Set(serverIds.filter((id) => id !== undefined))];

    return whileShowing(scope, sessions, hiddenRows(made.filter((id) => !ids.includes(id))), async () => {
      const results =
        made.length > 0 ? await inTurn(scope, sessions, () => deps.api.deleteSessions(made)) : [];
      // Another device may have deleted it, or an earlier attempt whose answer was lost.
      const deleted = results
        .filter(({ status }) => status === 200 || status === 404)
        .map(({ sessionId }) => sessionId);
      const gone = ids.filter((_, at) => serverIds[at] === undefined || deleted.includes(serverIds[at]));
      await dropWithCreates(scope, new Set([...gone, ...deleted]));
      return { deleted: gone.length, failed: ids.length - gone.length, gone };
    });
  });
}

async function dropWithCreates(scope: LibraryScope, gone: ReadonlySet<string>): Promise<void> {
  const writes = await heldWrites(scope);
  const starts = writes.of('thread');
  const creates = [
    ...writes.of('newChat').filter(({ key }) => gone.has(key)),
    ...[...gone].flatMap((id) => startOf(starts, id) ?? []),
  ];
  // Before the delete ends: the messages that wait for that must find themselves gone.
  settleMessagesTo(writes, gone);
  writes.settle(creates.map(({ key }) => key));
  if (gone.size > 0) dropSessions(scope, [...gone]);
}
