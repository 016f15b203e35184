/*
 * Reads a conversation with an agent, building on the copy that the window's read cache holds. The
 * reader looks up that copy first, then either asks a computer for a thread without a session or
 * fetches the news since the held revision and merges it in. The hook for showing a conversation
 * wraps the same reader under the same cache key.
 */
import { useCallback } from 'react';
import type { ComputerSession } from '../../../main/agents/computer/computer-session.ts';
import type { AgentConversation } from '../../../main/agents/threads/agent-conversation.ts';
import { type AnyConversation, withNews } from '../../../main/agents/threads/conversation-news.ts';
import { UUID_IN_ANY_CASE } from '../../../main/base/values/ids.ts';
import { pendingThreadId } from '../../../main/conversation/threads/agent-providers.ts';
import { useApi, useMemory } from '../api.tsx';
import { ofSession } from '../data/library-changes.ts';
import { recall } from '../data/read-cache.ts';
import { useAsync } from '../data/use-cached.ts';

/**
 * The reader recalls its held copy by this key, so whoever stores a conversation must use it too,
 * or the reader finds nothing to build on.
 */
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

/** Asks only for what the window doesn't have of it. */
export function useConversationReader(): (sessionId: string) => Promise<AnyConversation | null> {
  const { agents } = useApi();
  const memory = useMemory();
  return useCallback(
    async (sessionId) => {
      const known = recall<AnyConversation | null>(memory, conversationKey(sessionId))?.data;
      // A `tovra` conversation isn't built on: its news is asked for from revision 0.
      const held = known && known.provider !== 'tovra' ? known : undefined;
      // An id that isn't a UUID never reaches the news call. If no computer thread can be made
      // from the held copy, the remembered one is returned as it is, or null.
      if (!UUID_IN_ANY_CASE.test(sessionId)) {
        const thread = held && computerThreadOf(held);
        return thread ? agents.readComputerThread(thread) : (known ?? null);
      }
      return withNews(held, await agents.getConversationNews(sessionId, held?.revision ?? 0));
    },
    [agents, memory],
  );
}

/** What is only looked at has no session yet: its computer knows it by the thread. */
function computerThreadOf(conversation: AgentConversation): ComputerSession | undefined {
  const { sessionId, pending, provider, deviceId, workspaceId, workspaceLabel = '', title } = conversation;
  if (!pending || !workspaceId) return undefined;
  // `pendingThreadId('')` yields the bare prefix, so cutting its length leaves the thread's own
  // id: `thread 1` in the test.
  const threadId = sessionId.slice(pendingThreadId('').length);
  return {
    threadId,
    provider,
    deviceId,
    workspaceId,
    folder: workspaceLabel,
    title,
    lastActive: 0,
    busy: false,
  };
}
