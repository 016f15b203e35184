import type { SessionEvent } from '../../conversation/events/session-event.ts';
import type { SessionRecord } from '../../conversation/events/session-record.ts';
import { storedLog } from '../events/event-log.ts';
import type { LibraryScope } from '../mirror/scope.ts';
import { type ActiveTurn, norivaTurnOf } from '../records/noriva-turn.ts';
import type { TranscriptTurn } from '../transcript/transcript-turn.ts';
import { transcriptTurns } from '../transcript/transcript-turns.ts';
import { isLiveNorivaTurn, resolveActiveNorivaTurn, terminalEndForOpenTurn } from './active-turn.ts';

/** The rows of a chat. Every reader builds them this way, so that all its pages carry one revision. */
export function chatTurns(events: readonly SessionEvent[]): TranscriptTurn[] {
  return transcriptTurns(events, undefined, true);
}

/** The log is read only when something says that a turn runs. */
export function runningNorivaTurn(
  scope: LibraryScope,
  session: SessionRecord,
  transcript?: readonly TranscriptTurn[],
): ActiveTurn | undefined {
  reconcileNorivaOpenTurn(scope, session);
  const synced = norivaTurnOf(session);
  const open = scope.deps.openTurn(session.id);
  if (!isLiveNorivaTurn(synced) && !open?.taskId) return open;
  return resolveActiveNorivaTurn(synced, open, transcript ?? chatTurns(storedLog(scope, session.id)));
}

/** Ends an open turn whose end this computer missed. */
export function reconcileNorivaOpenTurn({ deps }: LibraryScope, session: SessionRecord): void {
  const open = deps.openTurn(session.id);
  const status = open && terminalEndForOpenTurn(norivaTurnOf(session), open);
  if (status) deps.endOpenTurn({ sessionId: session.id, taskId: open.taskId, status });
}

export function syncedTurnChat(scope: LibraryScope, taskId: string): string | undefined {
  for (const session of scope.sessions.items().values()) {
    const synced = norivaTurnOf(session);
    const isSynced = synced?.taskId === taskId && isLiveNorivaTurn(synced);
    if (!isSynced && scope.deps.openTurn(session.id)?.taskId !== taskId) continue;
    const running = runningNorivaTurn(scope, session);
    if (running && (isSynced || running.taskId === taskId)) return session.id;
  }
}
