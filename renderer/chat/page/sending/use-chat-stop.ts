import { useMemo } from 'react';
import { resolveActiveNorivaTurn } from '../../../../main/library/chats/active-turn.ts';
import type { ActiveTurn } from '../../../../main/library/records/noriva-turn.ts';
import { useApi } from '../../../kit/api.tsx';
import { useStore } from '../../../kit/data/store.ts';
import type { useQueued } from '../../queue/use-queued.ts';
import { isUnderWay } from '../../state/chat-turns.ts';
import type { PageTurns } from '../../state/use-noriva-chat.ts';
import type { ShownChat } from '../shown-chat.ts';
import { createRemoteStop, mayStopRemote } from './remote-stop.ts';
import { stopSent } from './stop-sent.ts';

export interface ChatStop {
  /** Absent while nothing can be stopped. */
  stop?: () => void;
  /** The task of another device that is being stopped from here. */
  stoppingTask?: string;
  isReplying: boolean;
}

/** The page's own turn comes first; without one, whatever runs for the chat elsewhere. */
export function useChatStop(
  { id: chatId, record, draftKey }: ShownChat,
  { chat, pending }: PageTurns,
  { queue, accept }: ReturnType<typeof useQueued>,
  feedTurn: ActiveTurn | undefined,
): ChatStop {
  const api = useApi();
  const remote = useMemo(() => createRemoteStop(api), [api]);
  const stops = useStore(remote.stops);
  const stoppingTask = stops.last?.chatId === chatId ? stops.last?.taskId : undefined;

  if (pending) {
    const isReplying = isUnderWay(pending);
    const mayStop = isReplying && pending.taskId && !pending.stopping;
    return {
      stop: mayStop ? () => void stopSent({ api, chat, draftKey }, pending) : undefined,
      stoppingTask,
      isReplying,
    };
  }
  const open = feedTurn ?? (record?.working ? resolveActiveNorivaTurn(record.turn) : undefined);
  const mayStop = chatId !== undefined && mayStopRemote(chatId, open, queue, stops);
  return {
    stop: mayStop ? () => void remote.stop(chatId, accept) : undefined,
    stoppingTask,
    isReplying: open !== undefined,
  };
}
