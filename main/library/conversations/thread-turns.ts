/** The turns that this computer has read from agents' own threads. They are drawn until the back end has them. */
import { present } from '../../base/values/stored-values.ts';
import {
  isSameTurn,
  type LocalTurn,
  localReadState,
  type SentWords,
  withLocalTurns,
} from '../../conversation/events/local-turns.ts';
import type { SessionEvent } from '../../conversation/events/session-event.ts';
import type { SessionRecord } from '../../conversation/events/session-record.ts';
import { type AgentInfo, agentOf } from '../../conversation/threads/agent-info.ts';
import { pendingThreadId } from '../../conversation/threads/agent-providers.ts';
import { storedLog } from '../events/event-log.ts';
import { announce, type LibraryScope, perScope } from '../mirror/scope.ts';
import {
  type AgentThread,
  type ThreadRef,
  type ThreadTurns,
  type TurnPosition,
  threadKey,
} from './agent-thread.ts';

/** A thread that is opened is read again. */
const KEPT_THREADS = 50;
const threadTurns = perScope(() => new Map<string, ThreadTurns>());

export function threadOf(agent: AgentInfo | undefined): ThreadRef | undefined {
  if (!agent?.providerThreadId) return undefined;
  const { provider, deviceId, workspaceId, providerThreadId: threadId } = agent;
  return present({ provider, deviceId, workspaceId, threadId });
}

export function agentThreadOf(scope: LibraryScope, sessionId: string): AgentThread | undefined {
  const thread = threadOf(agentOf(scope.sessions.get(sessionId)));
  return thread && { ...thread, ...localReadState(storedLog(scope, sessionId), thread.provider) };
}

export function threadReplayOf(scope: LibraryScope, thread: ThreadRef): ThreadTurns | undefined {
  const held = heldTurns(scope, thread);
  return held?.unread ? undefined : held;
}

export function threadTurnsOf(scope: LibraryScope, thread: ThreadRef): readonly LocalTurn[] | undefined {
  return threadReplayOf(scope, thread)?.turns;
}

export function localTurnsOf(scope: LibraryScope, session?: SessionRecord): readonly LocalTurn[] | undefined {
  const thread = threadOf(agentOf(session));
  return thread && heldTurns(scope, thread)?.turns;
}

/** Also those of a thread that couldn't be read yet. */
export function heldTurns(scope: LibraryScope, thread: ThreadRef): ThreadTurns | undefined {
  return threadTurns(scope).get(threadKey(thread));
}

/** Stored turns that can't be matched to local ones would show twice, so then the local ones stay out. */
export function drawnEvents(
  events: readonly SessionEvent[],
  turns: readonly LocalTurn[] | undefined,
  { provider }: AgentInfo,
  sent?: readonly SentWords[],
): readonly SessionEvent[] {
  return turns && !localReadState(events, provider).unmatched
    ? withLocalTurns(events, turns, provider, sent)
    : events;
}

/**
 * Lays a thread's own turns into its conversation. Not while a turn runs: that one is drawn from the back end's
 * events.
 */
export function setThreadTurns(
  scope: LibraryScope,
  thread: ThreadRef,
  turns: readonly LocalTurn[],
  sessionId?: string,
  bounds?: TurnPosition,
): void {
  if (sessionId && localReadState(storedLog(scope, sessionId), thread.provider).running) return;
  holdTurns(scope, thread, { turns, bounds }, sessionId);
}

/** A reported turn takes the place of the held one that has any of its ids; the others follow at the end. */
export function addThreadTurns(
  scope: LibraryScope,
  thread: ThreadRef,
  reported: readonly LocalTurn[],
  sessionId?: string,
): void {
  if (reported.length === 0) return;
  const { turns: held, bounds, unread } = heldTurns(scope, thread) ?? { turns: [], unread: true };
  const added = reported.filter((turn) => !held.some((other) => isSameTurn(turn, other)));
  const turns = [...held.map((turn) => reported.find((other) => isSameTurn(turn, other)) ?? turn), ...added];
  holdTurns(
    scope,
    thread,
    { turns, bounds: bounds && { ...bounds, last: bounds.last + added.length }, unread },
    sessionId,
  );
}

function holdTurns(scope: LibraryScope, thread: ThreadRef, next: ThreadTurns, sessionId?: string): void {
  const changed = JSON.stringify(heldTurns(scope, thread)?.turns) !== JSON.stringify(next.turns);
  const held = threadTurns(scope);
  held.delete(threadKey(thread));
  held.set(threadKey(thread), present(next));
  const [oldest] = held.keys();
  if (held.size > KEPT_THREADS && oldest !== undefined) held.delete(oldest);
  if (changed) announceThread(scope, thread, sessionId);
}

export function announceThread(scope: LibraryScope, thread: ThreadRef, sessionId: string | undefined): void {
  announce(scope, { kind: 'events', sessionId: sessionId ?? pendingThreadId(thread.threadId) });
}
