import { useSyncExternalStore } from 'react';
import { useStore } from '../../kit/data/store.ts';
import type { ChatTurnsState, PendingChatTurn } from './chat-turns.ts';
import { useHeardTurns } from './heard-turns.tsx';
import type { NorivaChat } from './noriva-chat.ts';

export type PageTurns = ReturnType<typeof useNorivaChat>;

/** The page's turns in outline: a streamed word doesn't draw the caller again. */
export function useNorivaChat(chatId: string | undefined) {
  const chat = useHeardTurns();
  const { shown, behind, version } = useStore(chat.outline);
  return { chat, pending: shown.find(({ sessionId }) => sessionId === chatId), behind, version };
}

/** The turn with all that has streamed into it. One that isn't the page's own is as it is. */
export function useStreamedTurn({ turns }: NorivaChat, turn: PendingChatTurn): PendingChatTurn {
  return useSyncExternalStore(turns.subscribe, () => streamedIn(turns.get(), turn));
}

export function streamedIn({ shown }: ChatTurnsState, turn: PendingChatTurn): PendingChatTurn {
  return shown.find(({ key }) => key === turn.key) ?? turn;
}
