import { useEffect, useMemo } from 'react';
import { useApi } from '../../kit/api.tsx';
import { isAhead, taskOf } from '../state/chat-turns.ts';
import { useRefused } from '../state/refused-messages.ts';
import type { PageTurns } from '../state/use-noriva-chat.ts';
import { createQueueActions } from './queue-actions.ts';
import { type QueuedView, queuedRowsOf } from './queued-rows.ts';
import { steersOf } from './steers.ts';
import { useChatQueue, useChatSteers } from './use-chat-queue.ts';

/** What waits in the chat on screen, and whether a new message would have to. */
export function useQueued(
  { chat, pending, behind }: PageTurns,
  chatId: string | undefined,
  draftKey: string,
) {
  const api = useApi();
  const { reader, queue } = useChatQueue(chatId);
  const steers = useChatSteers(chatId, queue);
  const refused = useRefused();
  const onScreen = pending && taskOf(pending);

  const next = queue?.active ?? queue?.waiting[0]?.taskId;
  const isHeldBack = onScreen !== next && queue?.waiting.some(({ taskId }) => taskId === onScreen);
  useEffect(() => {
    if (onScreen && isHeldBack) chat.demote(onScreen);
  }, [chat, onScreen, isHeldBack]);

  const act = useMemo(
    () => (chatId === undefined ? undefined : createQueueActions({ ...reader, api, chat, chatId, draftKey })),
    [api, chat, chatId, draftKey, reader],
  );
  // With each read, also one that shows nothing new: the message may have gone before its withdrawal failed.
  useEffect(
    () =>
      reader.shown.subscribe(() => {
        const read = reader.shown.get();
        if (read) act?.findLost(read);
      }),
    [reader, act],
  );

  const queued = useMemo((): QueuedView | undefined => {
    if (chatId === undefined || !act) return undefined;
    const left = [...refused.values()].filter(
      ({ taskId }) => taskId !== onScreen && !behind.some((turn) => turn.taskId === taskId),
    );
    const here = [...left, ...behind].filter(({ sessionId = chatId }) => sessionId === chatId);
    const rows = queuedRowsOf(queue, here, onScreen, act);
    const { active: running, waiting: [first] = [] } = queue ?? {};
    return {
      rows,
      steers: steersOf(rows, steers),
      sendNow:
        running && first
          ? { taskId: first.taskId, send: () => act.sendNow(running, first.taskId) }
          : undefined,
      onWithdraw: act.withdraw,
      onLetGo: act.letGo,
    };
  }, [act, chatId, queue, behind, refused, onScreen, steers]);

  // The page knows of its own messages before the queue does.
  const own = pending ? [pending, ...behind] : behind;
  const isQueueBusy = next !== undefined || own.some((turn) => turn.sessionId === chatId && isAhead(turn));
  return { queue, accept: reader.accept, queued, isQueueBusy };
}
