/** When a session's log is pulled: one pull at a time, shared by all whom it can serve. */
import type { SessionEvent } from '../../conversation/events/session-event.ts';
import { agentSessions } from '../conversations/agent-sessions.ts';
import { localTurnsOf } from '../conversations/thread-turns.ts';
import { readThrough, refreshing } from '../mirror/refreshes.ts';
import { type LibraryScope, orNothing } from '../mirror/scope.ts';
import { workThrough } from '../mirror/workers.ts';
import type { ReadState } from '../records/library-session.ts';
import { drawnReadState } from '../sessions/read-cursors.ts';
import { isLocalOnly } from '../sessions/session-rows.ts';
import { isLogHeld, loadWhole, shownLog } from './event-log.ts';
import { pullEvents } from './event-pull.ts';

const FOLLOWED_AGENTS = 50;
const LEARN_CONCURRENCY = 6;
const FOLLOWED_EVERY_MS = 2_000;
/** Frames bring what a running turn does. A pull, which brings all of it again, is for what they may have missed. */
const FOLLOWED_TURN_MS = 10_000;

/**
 * Whoever has just `written` to the session, may have missed news of it, or knows of a newer reply, gets a pull that
 * begins after that.
 */
export function syncEvents(scope: LibraryScope, sessionId: string, written = false): Promise<void> {
  const { sessions, eventSyncs } = scope;
  const session = sessions.get(sessionId);
  if (isLocalOnly(session)) return Promise.resolve();
  const replyAt = session?.replyAt;
  const running = eventSyncs.get(sessionId);
  if (running && !written && running.replyAt === replyAt) return running.done;

  const done: Promise<void> = orNothing(running?.done)
    .then(() => pullEvents(scope, sessionId, replyAt))
    .finally(() => {
      if (eventSyncs.get(sessionId)?.done === done) eventSyncs.delete(sessionId);
    });
  eventSyncs.set(sessionId, { replyAt, done });
  return done;
}

/** The sessions whose logs every catch-up pulls: those on screen, and the recent conversations with agents. */
export function followed(scope: LibraryScope): string[] {
  const { chat, agent } = scope.open;
  const recent = agentSessions(scope)
    .slice(0, FOLLOWED_AGENTS)
    .map(({ id }) => id)
    .filter((id) => isLogHeld(scope, id));
  return [...new Set([chat, agent, ...recent].filter((id) => id !== undefined))];
}

export async function syncChat(scope: LibraryScope, sessionId?: string, written?: boolean): Promise<void> {
  const isWanted = (id: string) =>
    isLogHeld(scope, id) || scope.eventSyncs.has(id) || Object.values(scope.open).includes(id);
  const chosen = sessionId === undefined ? followed(scope) : [sessionId].filter(isWanted);
  await Promise.all(chosen.map((id) => refreshing(scope, `log ${id}`, () => syncEvents(scope, id, written))));
}

/** The events for a view that shows the conversation, which is followed from now on. */
export function readEvents(
  scope: LibraryScope,
  sessionId: string,
  view: 'chat' | 'agent',
): Promise<{ events: readonly SessionEvent[]; readState: ReadState }> {
  scope.open[view] = sessionId;
  return readThrough(
    scope,
    `events ${sessionId}`,
    isLogHeld(scope, sessionId) || localTurnsOf(scope, scope.sessions.get(sessionId)) !== undefined,
    () => syncEvents(scope, sessionId),
    async () => {
      await loadWhole(scope, sessionId);
      return { events: shownLog(scope, sessionId), readState: drawnReadState(scope, sessionId) };
    },
    scope.running.has(sessionId) ? FOLLOWED_TURN_MS : FOLLOWED_EVERY_MS,
  );
}

/** Reads sessions that nobody has opened yet, a few at a time and none twice at once. */
export async function readAhead(
  scope: LibraryScope,
  sessionIds: readonly string[],
  read: (sessionId: string) => Promise<void>,
): Promise<void> {
  const { learning } = scope;
  const queue = sessionIds.filter((id) => !learning.has(id));
  for (const id of queue) learning.add(id);
  await workThrough(scope, queue, {
    count: LEARN_CONCURRENCY,
    work: (id) => read(id).finally(() => learning.delete(id)),
    complaint: '[library] reading a thread ahead failed:',
  });
}
