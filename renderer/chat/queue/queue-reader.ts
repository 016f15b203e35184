import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { ChatQueue, ChatQueueRow } from '../../../main/chat/chat-queue.ts';
import { FIRST_RETRY_MS, longerPause } from '../../kit/data/retry-pause.ts';
import { createStore } from '../../kit/data/store.ts';
import { withKnownParts } from '../../kit/data/unchanged-parts.ts';

export interface ShownQueue extends ChatQueue {
  /** What waits, and before it the message that has just begun: the queue lets go of it sooner than the chat shows it. */
  rows: ChatQueueRow[];
}

/** Reads one chat's queue. However many changes are told of, one read runs and one more follows it. */
export function createQueueReader({ chat }: Pick<BridgeObject, 'chat'>, sessionId: string | undefined) {
  const shown = createStore<ShownQueue | undefined>(undefined);
  let isReading = false;
  let isOutdated = false;
  let isFollowed = false;
  let retry: ReturnType<typeof setTimeout> | undefined;
  let pause = FIRST_RETRY_MS;

  /** A slow answer never puts back an older queue. */
  function accept(queue: ChatQueue) {
    const known = shown.get();
    if (queue.sessionId !== sessionId || (known && queue.version < known.version)) return;
    shown.set(withKnownParts(known, { ...queue, rows: [...begun(known, queue), ...queue.waiting] }));
  }

  /** The change that a failed read was for is told of only once. */
  function readLater() {
    clearTimeout(retry);
    if (isFollowed) retry = setTimeout(readAgain, pause);
  }

  function readAgain() {
    pause = longerPause(pause);
    refresh();
  }

  async function refresh() {
    isOutdated = true;
    if (isReading || sessionId === undefined) return;
    isReading = true;
    while (isOutdated) {
      isOutdated = false;
      clearTimeout(retry);
      await chat.queue(sessionId).then((queue) => {
        pause = FIRST_RETRY_MS;
        accept(queue);
      }, readLater);
    }
    isReading = false;
  }

  /** Answers how to stop. */
  function follow(): () => void {
    isFollowed = true;
    refresh();
    const stop = chat.onQueueChanged((changed) => {
      if (changed.sessionId === undefined || changed.sessionId === sessionId) refresh();
    });
    return () => {
      stop();
      isFollowed = false;
      clearTimeout(retry);
    };
  }

  return { shown, accept, refresh, readLater, follow };
}

function begun(known: ShownQueue | undefined, { active, waiting }: ChatQueue): ChatQueueRow[] {
  const isActive = ({ taskId }: ChatQueueRow) => taskId === active;
  return known && !waiting.some(isActive) ? known.rows.filter(isActive) : [];
}
