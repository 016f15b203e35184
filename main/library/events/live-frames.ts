/** Lays the frames of a running agent turn onto its stored event. */
import { type SessionEvent, turnMetadata } from '../../conversation/events/session-event.ts';
import { applyTurnFrame, frameMovesList, type TurnFrame } from '../../conversation/events/turn-frames.ts';
import { announce, announceOften, background, type LibraryScope, perScope } from '../mirror/scope.ts';
import { isLogHeld, newestFirst, saveRunning } from './event-log.ts';
import { syncEvents } from './event-sync.ts';

/** By turn, the version at which its frames stalled. */
const stalled = perScope(() => new Map<string, number>());

export function applyLiveFrame(scope: LibraryScope, frame: TurnFrame): void {
  const sessionId = frame.conversationId;
  const before = isLogHeld(scope, sessionId) ? eventOfTurn(scope, frame) : undefined;
  const after = before && applyTurnFrame(before, frame, stalled(scope));
  if (!before || !after) return;
  if (after === 'gap') {
    background(syncEvents(scope, sessionId));
    return;
  }
  saveRunning(scope, sessionId, after);
  if (frameMovesList(before, after)) announce(scope, { kind: 'events', sessionId });
  else announceOften(scope, { kind: 'events', sessionId, inThread: true });
}

function eventOfTurn(scope: LibraryScope, { conversationId, taskId }: TurnFrame): SessionEvent | undefined {
  const isOfTurn = (event: SessionEvent) => {
    const task = turnMetadata(event);
    return task?.role === 'agent' && task.taskId === taskId;
  };
  const running = scope.running.get(conversationId);
  if (running && isOfTurn(running)) return running;
  for (const event of newestFirst(scope, conversationId)) if (isOfTurn(event)) return event;
}
