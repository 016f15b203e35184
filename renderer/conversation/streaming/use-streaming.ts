/**
 * Keeps what streams away from the rest of a screen. While only the running turn goes on, the screen is handed the
 * record that it already has, and that turn's row alone hears of the news.
 */
import { createContext, use, useLayoutEffect, useState, useSyncExternalStore } from 'react';
import type { AgentConversation } from '../../../main/agents/threads/agent-conversation.ts';
import type { AgentTurn } from '../../../main/conversation/events/agent-turn.ts';
import { createStore } from '../../kit/data/store.ts';
import { type Streamed, streamedBetween } from './streamed.ts';

const createStream = () => createStore<Streamed | undefined>(undefined);

export const StreamContext = createContext(createStream());

/** `settled` is the conversation as it was when more than words and steps last changed. */
export function useSettled<Shown extends AgentConversation | undefined>(conversation: Shown) {
  const [settled, setSettled] = useState(conversation);
  const isSame = conversation === settled;
  const streamed = !isSame && settled && conversation ? streamedBetween(settled, conversation) : undefined;
  if (isSame || streamed) return { settled, streamed };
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
