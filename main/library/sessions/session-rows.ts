/** How a session's row enters the mirror, and which rows may not: those that something newer has overtaken. */
import type { StoredRecord } from '../../base/values/stored-values.ts';
import { readSession, type SessionRecord } from '../../conversation/events/session-record.ts';
import { reconcileNorivaOpenTurn } from '../chats/running-turn.ts';
import { announce, assertCurrent, type LibraryScope } from '../mirror/scope.ts';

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
  return (typeof sessionId === 'string' && scope.sessions.get(sessionId)?.title) || undefined;
}

export function wasDroppedSince(scope: LibraryScope, sessionId: string, time: number): boolean {
  return (scope.sessionDrops.get(sessionId) ?? Number.NEGATIVE_INFINITY) >= time;
}

/** Whether a row whose fetch began at some time may replace what is known. */
export function keepsSessionSnapshot(scope: LibraryScope, fetched: SessionRecord, beganAt: number): boolean {
  // Nothing would ever take away a deleted session that a late answer had brought back.
  if (wasDroppedSince(scope, fetched.id, beganAt)) return false;
  if (fetched.sessionType !== 'recording') return true;
  const known = scope.sessions.truth(fetched.id);
  if (!known || isLocalOnly(known)) return true;
  return !isLocalOnly(fetched) && !isNewer(known, fetched);
}

export function remember(scope: LibraryScope, row: SessionRecord, beganAt = scope.deps.monotonic()): void {
  assertCurrent(scope);
  const session = readSession(row);
  if (!session || !keepsSessionSnapshot(scope, session, beganAt)) return;
  const changed = scope.sessions.save([session]);
  reconcileNorivaOpenTurn(scope, session);
  if (changed) announce(scope, { kind: 'sessions' });
}

export async function refreshSession(scope: LibraryScope, sessionId: string): Promise<void> {
  const beganAt = scope.deps.monotonic();
  remember(scope, await scope.deps.api.getSession(sessionId), beganAt);
}
