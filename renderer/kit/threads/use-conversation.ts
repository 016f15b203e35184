import { useCallback } from 'react';
import { type AnyConversation, withNews } from '../../../main/agents/threads/conversation-news.ts';
import { UUID_IN_ANY_CASE } from '../../../main/base/values/ids.ts';
import { useApi, useMemory } from '../api.tsx';
import { ofSession } from '../data/library-changes.ts';
import { recall } from '../data/read-cache.ts';
import { useAsync } from '../data/use-cached.ts';

export const conversationKey = (sessionId: string) => `conversation:${sessionId}`;

/** Whoever shows a conversation with an agent shares this read, so that they never disagree. */
export function useConversation(sessionId: string) {
  const read = useConversationReader();
  return useAsync(
    () => read(sessionId),
    conversationKey(sessionId),
    ['events', 'sessions'],
    ofSession(sessionId),
  );
}

/**
 * Asks only for what the window doesn't have of it. A thread without a session is nothing that the core could name: its
 * own pane reads it, for its changes and files as well.
 */
export function useConversationReader(): (sessionId: string) => Promise<AnyConversation | null> {
  const { agents } = useApi();
  const memory = useMemory();
  return useCallback(
    async (sessionId) => {
      const known = recall<AnyConversation | null>(memory, conversationKey(sessionId))?.data;
      if (!UUID_IN_ANY_CASE.test(sessionId)) return known ?? null;
      const held = known && known.provider !== 'tovra' ? known : undefined;
      return withNews(held, await agents.getConversationNews(sessionId, held?.revision ?? 0));
    },
    [agents, memory],
  );
}
