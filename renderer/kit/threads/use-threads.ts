import { useMemo } from 'react';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';
import { useChats, useConversations } from '../data/library-lists.ts';
import { type MainChat, mainChatOf } from './main-chat.ts';

export interface Threads {
  /** Absent until they are known. */
  chats?: readonly LibraryChat[];
  conversations?: readonly AgentConversationRow[];
  mainChat?: MainChat;
}

/** The user's conversations, with the product AI and with agents. Where they aren't `needed`, none is read. */
export function useThreads(needed = true): Threads {
  const chats = useChats(needed);
  const conversations = useConversations(needed);
  return useMemo(
    () => ({
      chats: chats.data,
      conversations: conversations.data,
      mainChat: mainChatOf(chats.data, conversations.data),
    }),
    [chats.data, conversations.data],
  );
}
