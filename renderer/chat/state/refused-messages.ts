/** The messages that the core could not even keep, by task. Nobody else has their words, so these outlive the page. */
import { useStore } from '../../kit/data/store.ts';
import { createDraftsByPlace } from '../../kit/page/drafts-by-place.ts';
import type { PendingChatTurn } from './chat-turns.ts';

const refused = createDraftsByPlace<PendingChatTurn>('refused', {
  toText: JSON.stringify,
  fromText: JSON.parse,
});

export const { kind: refusedMessages, forget: forgetRefused } = refused;

/** Tells which messages go again as others, or are let go. */
export function onRefusedGone(listener: (isGone: (taskId: string) => boolean) => void): () => void {
  let before = refused.store.get();
  return refused.store.subscribe(() => {
    const [then, now] = [before, refused.store.get()];
    before = now;
    listener((taskId) => then.has(taskId) && !now.has(taskId));
  });
}

export function isRefusedHere(taskId: string): boolean {
  return refused.read(taskId) !== undefined;
}

export function useRefused(): ReadonlyMap<string, PendingChatTurn> {
  return useStore(refused.store);
}

export function keepRefused(taskId: string, { sessionId, message, startedAt }: PendingChatTurn) {
  // Other than the page's own names for its turns, this one is still free after a reload.
  const key = `refused:${taskId}`;
  refused.write(taskId, {
    key,
    taskId,
    sessionId,
    message,
    startedAt,
    status: 'failed',
    refused: true,
    text: '',
  });
}

/** Drops a refused message, which goes again as another one or is let go. */
export function dropRefused(taskId: string | undefined) {
  if (taskId !== undefined) refused.drop(taskId);
}
