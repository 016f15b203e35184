/** Stopping a reply that this page didn't ask for: one from another device, or from before a reload. */
import type { BridgeObject } from '../../../../main/bridge/tables/bridge-object.ts';
import type { ChatQueue } from '../../../../main/chat/chat-queue.ts';
import type { ActiveTurn } from '../../../../main/library/records/noriva-turn.ts';
import { createStore } from '../../../kit/data/store.ts';

export interface RemoteStops {
  last?: { chatId: string; taskId: string };
  /** Each task is asked once, however often Stop is pressed. */
  asked: ReadonlySet<string>;
}

export function createRemoteStop({ chat }: { chat: Pick<BridgeObject['chat'], 'queue' | 'stop'> }) {
  const stops = createStore<RemoteStops>({ asked: new Set() });

  /** What runs is read anew: the turn on screen may have ended. After a failure Stop is there to press again. */
  async function stop(chatId: string, accept: (queue: ChatQueue) => void) {
    const queue = await chat.queue(chatId).catch(() => undefined);
    if (queue) accept(queue);
    const taskId = queue?.active;
    if (!taskId) return;
    const { asked } = stops.get();
    stops.set({ last: { chatId, taskId }, asked: new Set(asked).add(taskId) });
    if (!asked.has(taskId)) await chat.stop(taskId, chatId).catch(() => forget(taskId));
  }

  function forget(taskId: string) {
    const { last, asked } = stops.get();
    stops.set({
      last: last?.taskId === taskId ? undefined : last,
      asked: new Set([...asked].filter((other) => other !== taskId)),
    });
  }

  return { stops, stop };
}

export function mayStopRemote(
  chatId: string,
  open: ActiveTurn | undefined,
  queue: ChatQueue | undefined,
  { last, asked }: RemoteStops,
): boolean {
  const named = [queue?.active, open?.taskId].filter((taskId) => taskId !== undefined);
  const isStopping =
    last?.chatId === chatId && named.length > 0 && named.every((taskId) => asked.has(taskId));
  const isAtWork = open || queue?.active || queue?.waiting.some(({ preparing }) => !preparing);
  return Boolean(isAtWork) && !isStopping;
}
