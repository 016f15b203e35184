/**
 * Whether a turn runs in an agent's own application. This computer's daemon knows best, then the back end's live
 * reports, then the session's row; each report holds only for a while.
 */
import { type AgentInfo, agentOf, type OwnAppTurn } from '../../conversation/threads/agent-info.ts';
import { type LibraryScope, perScope } from '../mirror/scope.ts';
import { type RunningReport, type ThreadRef, type ThreadRunning, threadKey } from './agent-thread.ts';
import { announceThread, threadOf } from './thread-turns.ts';

const LIVE_RUNNING_MS = 15_000;
const reports = perScope(() => new Map<string, ThreadRunning>());

/** What this computer reports as running; none when no report holds any more. */
export function runningHere(scope: LibraryScope, thread: ThreadRef): { running?: OwnAppTurn } | undefined {
  const now = scope.deps.now();
  const known = reports(scope).get(threadKey(thread));
  if (!known || known.until <= now) return undefined;
  const until = known.running?.until ?? known.until;
  return known.running && until > now ? { running: { ...known.running, until } } : {};
}

export function runningIn(scope: LibraryScope, agent: AgentInfo): OwnAppTurn | undefined {
  const thread = threadOf(agent);
  const reported = thread && runningHere(scope, thread);
  return reported ? reported.running : agent.runningInOwnApp;
}

export function setLiveRunning(scope: LibraryScope, sessionId: string, running?: RunningReport): void {
  const thread = threadOf(agentOf(scope.sessions.get(sessionId)));
  if (!thread) return;
  const now = scope.deps.now();
  const known = reports(scope).get(threadKey(thread));
  if (known?.here && known.until > now) return;
  reports(scope).set(threadKey(thread), { running, until: now + LIVE_RUNNING_MS });
  announceThread(scope, thread, sessionId);
}

export function setThreadRunning(
  scope: LibraryScope,
  thread: ThreadRef,
  running: RunningReport | undefined,
  sessionId: string | undefined,
  until: number,
): void {
  const before = runningHere(scope, thread);
  reports(scope).set(threadKey(thread), { running, until, here: true });
  const staysIdle = !running && before && !before.running;
  if (!staysIdle) announceThread(scope, thread, sessionId);
}
