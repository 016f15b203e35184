/**
 * Who learns of what the chat client reports, and in which order. None of them can keep another from it, and no
 * failure of theirs comes back to the client.
 */
import { type Step, withoutWaiting } from '../../base/without-waiting.ts';
import type { OpenTurns } from '../../conversation/events/open-turns.ts';
import type { LibraryChange } from '../../library/library-change.ts';
import type { ChatQueueChanged, ChatSteer, ChatTurnUpdate } from '../chat-turn.ts';
import type { CurrentConversation } from '../current/conversation-reporter.ts';
import type { ChatEvent, LiveEvent } from '../live-event.ts';
import type { NorivaChatDeps } from '../noriva-chat.ts';

export interface ChatRoutingDeps {
  /** To the pages. */
  queueChanged: (change: ChatQueueChanged) => void;
  steered: (steer: ChatSteer) => void;
  /** To the pages too, unless a turn that streams holds it back. */
  libraryChanged: (change: LibraryChange) => void;

  openTurns: Pick<OpenTurns, 'update'>;
  turns: { update: (update: ChatTurnUpdate) => unknown };
  remoteTurns: { update: (event: ChatEvent & { status: string }) => unknown };
  liveAsk: { update: (update: ChatTurnUpdate) => unknown };
  liveSync: { handle: (event: LiveEvent) => unknown };
  currentConversation: Pick<CurrentConversation, 'report'>;
  networkRecovered: Step;
}

const run = withoutWaiting('[noriva-chat] a service could not follow the chat:');

export function createChatRouting(
  deps: ChatRoutingDeps,
): Pick<NorivaChatDeps, 'onUpdate' | 'onPendingChange' | 'onLive'> {
  const queueChanged = (change: ChatQueueChanged) => run(() => deps.queueChanged(change));
  /** By chat, where its latest turn stood. The words of a reply move nothing in the queue. */
  const stands = new Map<string, string>();

  function onLive(event: LiveEvent): void {
    if (event.type === 'steer') {
      const { type: _, ...steer } = event;
      run(() => deps.steered(steer));
      return;
    }
    if (event.type === 'dataSync' && event.topic === 'session_queue') {
      if (event.resourceId) queueChanged({ sessionId: event.resourceId });
      event.ack();
      return;
    }
    if (event.type === 'connected') {
      queueChanged({});
      run(deps.networkRecovered);
    }
    if (event.type === 'chat') {
      const { sessionId, status } = event;
      queueChanged({ sessionId });
      if (status) run(() => deps.remoteTurns.update({ ...event, status }));
    }
    run(() => deps.liveSync.handle(event));
  }

  return {
    onLive,
    onUpdate(update) {
      const { sessionId, taskId, status } = update;
      const stand = `${taskId} ${status}`;
      if (stands.get(sessionId) !== stand) queueChanged({ sessionId });
      stands.set(sessionId, stand);
      run(() => deps.openTurns.update({ sessionId, taskId, status }));
      run(() => deps.turns.update(update));
      run(() => deps.liveAsk.update(update));
      if (status === 'queued') run(() => deps.currentConversation.report({ kind: 'message', sessionId }));
    },
    onPendingChange(sessionId) {
      queueChanged({ sessionId });
      run(() => deps.libraryChanged({ kind: 'events', sessionId }));
      run(() => deps.libraryChanged({ kind: 'sessions' }));
    },
  };
}
