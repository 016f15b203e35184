/**
 * Keeps what streams away from the rest of a screen. While only the running turn goes on, the screen is handed the
 * record that it already has, and that turn's row alone hears of the news.
 */
import { createContext, use, useLayoutEffect, useMemo, useState, useSyncExternalStore } from 'react';
import type { AgentConversation } from '../../../main/agents/threads/agent-conversation.ts';
import type { AgentTurn } from '../../../main/conversation/events/agent-turn.ts';
import type { TurnItem } from '../../../main/conversation/events/turn-item.ts';
import { createStore } from '../../kit/data/store.ts';
import { isEdit } from '../changes/changed-files.ts';
import { type Streamed, sameItems, streamedBetween } from './streamed.ts';

const createStream = () => createStore<Streamed | undefined>(undefined);

export const StreamContext = createContext(createStream());

/** `settled` is the conversation as it was when more than words and steps last changed, or a step that `counts`. */
export function useSettled<Shown extends AgentConversation | undefined>(
  conversation: Shown,
  counts?: (item: TurnItem) => boolean,
) {
  const [settled, setSettled] = useState(conversation);
  if (conversation === settled) return { settled };
  const streamed = settled && conversation && streamedBetween(settled, conversation);
  if (streamed && (!counts || sameItems(streamed.from, streamed.to, counts))) return { settled, streamed };
  setSettled(conversation);
  return { settled: conversation };
}

/** The same for a feed, which provides `stream` to its rows. */
export function useStreaming(conversation: AgentConversation) {
  const [stream] = useState(createStream);
  const { settled, streamed } = useSettled(conversation);
  useLayoutEffect(() => stream.set(streamed), [stream, streamed]);
  return { settled, stream };
}

export function useStreamedTurn(turn: AgentTurn): AgentTurn {
  const { subscribe, get } = use(StreamContext);
  return useSyncExternalStore(subscribe, () => {
    const streamed = get();
    return streamed?.from === turn ? streamed.to : turn;
  });
}

/**
 * The messages for who counts changed files: the settled ones, or newer ones once the running turn has edited
 * something.
 */
export function useEditedMessages(settled: AgentConversation['messages']): AgentConversation['messages'] {
  const { subscribe, get } = use(StreamContext);
  const read = useMemo(() => {
    let edited: Streamed | undefined;
    return () => {
      const streamed = get();
      if (streamed?.before !== settled) return settled;
      if (!sameItems(edited?.to ?? streamed.from, streamed.to, isEdit)) edited = streamed;
      return edited?.now ?? settled;
    };
  }, [get, settled]);
  return useSyncExternalStore(subscribe, read);
}
