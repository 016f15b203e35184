/** How a session's row enters the mirror, and which rows may not: those that something newer has overtaken. */
import type { StoredRecord } from '../../base/values/stored-values.ts';
import { readSession, type SessionRecord, sessionTitle } from '../../conversation/events/session-record.ts';
import { reconcileNorivaOpenTurn } from '../chats/running-turn.ts';
import { announce, assertCurrent, type LibraryScope, perScope } from '../mirror/scope.ts';

/** The newest answer to each change made here, with the time of its arrival by the monotonic clock. */
const changes = perScope(() => new Map<string, { answeredAt: number; updateTime: string }>());

/** Made on this computer; the back end doesn't have it yet. */
export function isLocalOnly(session: SessionRecord | undefined): boolean {
  return session?.state?.localOnly === true;
}

export function withState(session: SessionRecord, change: StoredRecord): SessionRecord {
  return { ...session, state: { ...session.state, ...change } };
}

export function isNewer(one: SessionRecord, other: SessionRecord): boolean {
  return (one.updateTime ?? '') > (other.updateTime ?? '');
}

export function titleOf(scope: LibraryScope, sessionId: unknown): string | undefined {
  return givenTitle(typeof sessionId === 'string' ? scope.sessions.get(sessionId) : undefined);
}

export function givenTitle(session: SessionRecord | undefined): string | undefined {
  return session?.title ? sessionTitle(session) : undefined;
}

export function isRenamed(scope: LibraryScope, session: SessionRecord): boolean {
  return titleOf(scope, session.id) !== givenTitle(session);
}

/**
 * Tells of to-dos and files, which are listed with the names of their sessions: one has changed, has gone, or is back.
 */
export function announceNames(scope: LibraryScope): void {
  announce(scope, { kind: 'todos' });
  announce(scope, { kind: 'files' });
}

export function wasDroppedSince(scope: LibraryScope, sessionId: string, time: number): boolean {
  return (scope.sessionDrops.get(sessionId) ?? Number.NEGATIVE_INFINITY) >= time;
}

/** Whether a row whose fetch began at some time may replace what is known. */
export function keepsSessionSnapshot(scope: LibraryScope, fetched: SessionRecord, beganAt: number): boolean {
  // Nothing would ever take away a deleted session that a late answer had brought back.
  if (wasDroppedSince(scope, fetched.id, beganAt)) return false;
  // The next pull brings the row with this change, and whatever else was new.
  const change = changes(scope).get(fetched.id);
  if (change && change.answeredAt >= beganAt && change.updateTime > (fetched.updateTime ?? '')) return false;
  if (fetched.sessionType !== 'recording') return true;
  const known = scope.sessions.truth(fetched.id);
  if (!known || isLocalOnly(known)) return true;
  return !isLocalOnly(fetched) && !isNewer(known, fetched);
}

/** Keeps an older row out whose fetch is still under way: the change would show, go back, and come again. */
export function noteChange(scope: LibraryScope, { id, updateTime = '' }: SessionRecord): void {
  changes(scope).set(id, { answeredAt: scope.deps.monotonic(), updateTime });
}

export function remember(scope: LibraryScope, row: SessionRecord, beganAt = scope.deps.monotonic()): void {
  assertCurrent(scope);
  const session = readSession(row);
  if (!session || !keepsSessionSnapshot(scope, session, beganAt)) return;
  const hasNewName = isRenamed(scope, session);
  const changed = scope.sessions.save([session]);
  reconcileNorivaOpenTurn(scope, session);
  if (changed) announce(scope, { kind: 'sessions' });
  if (hasNewName) announceNames(scope);
}

export async function refreshSession(scope: LibraryScope, sessionId: string): Promise<void> {
  const beganAt = scope.deps.monotonic();
  remember(scope, await scope.deps.api.getSession(sessionId), beganAt);
}
