/** The messages that the product AI would not take. Nobody else has their words, so these outlive the page. */
import { createStore, useStore } from '../../kit/data/store.ts';
import type { DraftKind } from '../../kit/page/kept-drafts.ts';
import type { PendingChatTurn } from './chat-turns.ts';

/** By task. */
const refused = createStore<ReadonlyMap<string, PendingChatTurn>>(new Map());

export const refusedMessages: DraftKind = {
  name: 'refused',
  subscribe: refused.subscribe,
  *written() {
    for (const [taskId, turn] of refused.get()) yield [taskId, JSON.stringify(turn)];
  },
  has: (taskId) => refused.get().has(taskId),
  restore: (taskId, turn) => keep(taskId, JSON.parse(turn)),
};

export function useRefused(): ReadonlyMap<string, PendingChatTurn> {
  return useStore(refused);
}

export function keepRefused(taskId: string, { sessionId, message, startedAt }: PendingChatTurn) {
  // Other than the page's own names for its turns, this one is still free after a reload.
  const key = `refused:${taskId}`;
  keep(taskId, { key, taskId, sessionId, message, startedAt, status: 'failed', refused: true, text: '' });
}

/** It goes again as another message, or is let go. */
export function dropRefused(taskId: string | undefined) {
  const rest = new Map(refused.get());
  if (taskId !== undefined && rest.delete(taskId)) refused.set(rest);
}

export function forgetRefused() {
  refused.set(new Map());
}

function keep(taskId: string, turn: PendingChatTurn) {
  refused.set(new Map(refused.get()).set(taskId, turn));
}
