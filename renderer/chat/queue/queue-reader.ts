import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { ChatQueue } from '../../../main/chat/chat-queue.ts';
import { createStore } from '../../kit/data/store.ts';
import { withKnownParts } from '../../kit/data/unchanged-parts.ts';

/** One chat's queue. However many changes are told of, one read runs and one more follows it. */
export function createQueueReader({ chat }: Pick<BridgeObject, 'chat'>, sessionId: string | undefined) {
  const shown = createStore<ChatQueue | undefined>(undefined);
  let isReading = false;
  let isOutdated = false;

  /** A slow answer never puts back an older queue. */
  function accept(queue: ChatQueue) {
    const known = shown.get();
    if (queue.sessionId !== sessionId || (known && queue.version < known.version)) return;
    shown.set(withKnownParts(known, queue));
  }

  async function refresh() {
    isOutdated = true;
    if (isReading || sessionId === undefined) return;
    isReading = true;
    while (isOutdated) {
      isOutdated = false;
      await chat.queue(sessionId).then(accept, () => {});
    }
    isReading = false;
  }

  /** Answers how to stop. */
  function follow(): () => void {
    refresh();
    return chat.onQueueChanged((changed) => {
      if (changed.sessionId === undefined || changed.sessionId === sessionId) refresh();
    });
  }

  return { shown, accept, refresh, follow };
}
