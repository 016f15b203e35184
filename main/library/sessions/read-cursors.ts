/** How far the user has read each conversation. A cursor only moves on, and is sent until the back end has it. */
import { isNotFound } from '../../account/back-end/quarro-api-error.ts';
import { instantOf } from '../../base/values/instants.ts';
import { present, recordOf, textOf } from '../../base/values/stored-values.ts';
import type { SessionRecord } from '../../conversation/events/session-record.ts';
import { isUnread } from '../../conversation/threads/conversation-row.ts';
import { refreshing } from '../mirror/refreshes.ts';
import { announce, assertCurrent, background, type LibraryScope } from '../mirror/scope.ts';
import type { ReadCursor } from '../mirror/stored-records.ts';
import type { ReadState } from '../records/library-session.ts';

export function markRead(scope: LibraryScope, sessionId: string, through: string): void {
  if (!moveCursor(scope, sessionId, through, false)) return;
  announce(scope, { kind: 'sessions' });
  background(refreshing(scope, `read ${sessionId}`, () => sendReads(scope, [sessionId])));
}

function moveCursor(scope: LibraryScope, sessionId: string, readThrough: string, sent: boolean): boolean {
  return moveCursors(scope, [{ sessionId, readThrough, sent }]);
}

/** Answers whether any of them moved. */
export function moveCursors(
  scope: LibraryScope,
  cursors: readonly (ReadCursor & { sessionId: string })[],
): boolean {
  const moved = new Map<string, ReadCursor>();
  for (const { sessionId, ...cursor } of cursors) {
    if (isAhead(cursor, moved.get(sessionId) ?? scope.reads.get(sessionId))) moved.set(sessionId, cursor);
  }
  const wereUnread = [...moved.keys()].filter((id) => hasUnreadReply(scope, id));
  scope.reads.save(moved);
  for (const id of wereUnread) {
    if (!hasUnreadReply(scope, id)) scope.deps.onRead(id);
  }
  return moved.size > 0;
}

/**
 * Whether one cursor is ahead of another. At the same time, one that the back end has is ahead of one that it hasn't.
 */
function isAhead(next: ReadCursor, held: ReadCursor | undefined): boolean {
  const time = instantOf(next.readThrough);
  const heldTime = instantOf(held?.readThrough) ?? Number.NEGATIVE_INFINITY;
  return time !== undefined && (time > heldTime || (time === heldTime && next.sent && !held?.sent));
}

export async function sendReads(
  scope: LibraryScope,
  sessionIds: readonly string[] = [...scope.reads.all().keys()],
): Promise<void> {
  const sends = sessionIds.flatMap((id) => {
    const cursor = scope.reads.get(id);
    return cursor && !cursor.sent ? sendRead(scope, id, cursor.readThrough) : [];
  });
  await Promise.all(sends);
}

async function sendRead(scope: LibraryScope, sessionId: string, through: string): Promise<void> {
  try {
    const furthest = textOf(recordOf(await scope.deps.api.markRead(sessionId, through)).readThrough);
    assertCurrent(scope);
    moveCursor(scope, sessionId, through, true);
    if (furthest && moveCursor(scope, sessionId, furthest, true)) announce(scope, { kind: 'sessions' });
  } catch (failure) {
    if (!isNotFound(failure)) throw failure;
    assertCurrent(scope);
    scope.reads.remove([sessionId]);
  }
}

export function hasUnreadReply(scope: LibraryScope, sessionId: string): boolean {
  return isUnread(scope.sessions.get(sessionId)?.replyAt, scope.reads.get(sessionId)?.readThrough);
}

export function readState({ replyAt }: SessionRecord, readThrough: string | undefined): ReadState {
  return replyAt ? { replyAt, unread: isUnread(replyAt, readThrough) } : {};
}

/** A read state with the newest reply whose events are here, so that a page marks as read only what it could draw. */
export function drawnReadState(scope: LibraryScope, sessionId: string): ReadState {
  const session = scope.sessions.get(sessionId);
  if (!session?.replyAt) return {};
  return present({ unread: hasUnreadReply(scope, sessionId), replyAt: scope.replies.get(sessionId) });
}
