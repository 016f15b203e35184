/** Lays the frames of a running agent turn onto its stored event. */
import { type SessionEvent, turnMetadata } from '../../conversation/events/session-event.ts';
import { applyTurnFrame, frameMovesList, type TurnFrame } from '../../conversation/events/turn-frames.ts';
import { announce, background, type LibraryScope } from '../mirror/scope.ts';
import { isLogHeld, saveLog } from './event-log.ts';
import { syncEvents } from './event-sync.ts';

export function applyLiveFrame(scope: LibraryScope, frame: TurnFrame): void {
  const sessionId = frame.conversationId;
  const before = isLogHeld(scope, sessionId) ? eventOfTurn(scope, frame) : undefined;
  const after = before && applyTurnFrame(before, frame, scope.stalled);
  if (!before || !after) return;
  if (after === 'gap') background(syncEvents(scope, sessionId));
  else if (saveLog(scope, sessionId, { events: [after] })) {
    announce(scope, { kind: 'events', sessionId, ...(!frameMovesList(before, after) && { inThread: true }) });
  }
}

function eventOfTurn(
  { store }: LibraryScope,
  { conversationId, taskId }: TurnFrame,
): SessionEvent | undefined {
  for (const event of store.eventsNewestFirst(conversationId)) {
    const task = turnMetadata(event);
    if (task?.role === 'agent' && task.taskId === taskId) return event;
  }
}
