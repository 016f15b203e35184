import { useCallback } from 'react';
import { instantOf } from '../../../main/base/values/instants.ts';
import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import { type AgentConversationRow, badEnd } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';
import { useChats, useConversations } from '../data/library-lists.ts';
import { formatShortAgo } from '../formats/time.ts';
import type { MarkedProvider } from '../marks/agent-mark.tsx';
import { t } from '../translator.ts';

export interface RecentThread {
  sessionId: string;
  provider: MarkedProvider;
  title: string;
  /** How it stands, or how old it is. */
  meta?: string;
}

/** The window also lists chats that it only holds a place for, while a to-do is being handed over. */
export type ListedChat = LibraryChat & { asking?: true; doer?: ConversationProvider };
/** And conversations that nobody else knows of yet. */
export type ListedConversation = AgentConversationRow & { pending?: true };

export const RECENT_THREADS_LIMIT = 5;

/** The threads that something can be sent to, the newest first. */
export function recentThreadsOf(
  chats: readonly ListedChat[],
  conversations: readonly ListedConversation[],
  limit = RECENT_THREADS_LIMIT,
  now = Date.now(),
): RecentThread[] {
  const known = conversations.filter(({ pending }) => !pending);
  const knownIds = new Set(known.map(({ sessionId }) => sessionId));
  const threads = [
    ...known.map((row) => ({
      thread: { sessionId: row.sessionId, provider: row.provider, title: row.title },
      updated: instantOf(row.updatedAt),
      state: row.needsYou ? needOf(row) : row.running && t('chat.mention-working'),
    })),
    ...chats
      .filter(
        ({ id, main, asking, hasMessages }) => !main && !asking && hasMessages !== false && !knownIds.has(id),
      )
      .map(({ id, title, working, updatedAt }) => ({
        thread: { sessionId: id, provider: 'noriva' as const, title },
        updated: instantOf(updatedAt),
        state: working && t('chat.mention-working'),
      })),
  ];
  return threads
    .sort((one, other) => (other.updated ?? 0) - (one.updated ?? 0))
    .slice(0, limit)
    .map(({ thread, updated, state }) => {
      const meta = state || (updated !== undefined && formatShortAgo(updated, now));
      return meta ? { ...thread, meta } : thread;
    });
}

function needOf(row: ListedConversation): string {
  const end = row.request ? undefined : badEnd(row);
  return end ? t(`work.${end}`) : t('chat.mention-needs');
}

interface ProvidedThreads {
  enabled?: boolean;
  /** What the screen has read already. */
  chats?: readonly ListedChat[];
  conversations?: readonly ListedConversation[];
}

const NONE: readonly never[] = [];

/** Tells them when a menu asks: an account that is years old has thousands of chats to choose from. */
export function useRecentThreads(
  limit = RECENT_THREADS_LIMIT,
  { enabled = true, chats, conversations }: ProvidedThreads = {},
): () => RecentThread[] {
  const readChats = useChats(enabled && !chats);
  const readConversations = useConversations(enabled && !conversations);

  const allChats = (enabled && chats) || readChats.data || NONE;
  const allConversations = (enabled && conversations) || readConversations.data || NONE;
  return useCallback(
    () => recentThreadsOf(allChats, allConversations, limit),
    [allChats, allConversations, limit],
  );
}
