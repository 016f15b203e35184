/** The names of threads that a sent message knows only by their ids. */
import { useMemo } from 'react';
import { isConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';
import type { MarkedProvider } from '../../kit/marks/agent-mark.tsx';
import { fullName, nameParts, providerNameOf } from '../../kit/threads/agent-names.ts';
import { useThreads } from '../../kit/threads/use-threads.ts';
import { t } from '../../kit/translator.ts';
import { offeredTitle } from './candidates.ts';

export interface Who {
  provider?: MarkedProvider;
  name: string;
  agent?: string;
  title?: string;
}

export type WhoIs = (thread: { sessionId?: string; provider?: string }) => Who;

/** Most conversations name nobody: they say that it isn't `needed`, and nothing is read for them. */
export function useWhoIs(needed = true): WhoIs {
  const { conversations, chats } = useThreads(needed);
  return useMemo(() => whoIsAmong(conversations ?? [], chats ?? []), [conversations, chats]);
}

export function whoIsAmong(
  conversations: readonly AgentConversationRow[],
  chats: readonly LibraryChat[],
): WhoIs {
  const known = new Map<string | undefined, { provider: MarkedProvider; title: string }>();
  for (const row of conversations) known.set(row.sessionId, row);
  for (const chat of chats) known.set(chat.id, { provider: 'noriva', title: offeredTitle(chat) });

  return ({ sessionId, provider }) => {
    const thread = known.get(sessionId);
    if (thread) {
      const name = fullName(thread.provider, thread.title);
      return { provider: thread.provider, name, ...nameParts(thread.provider, thread.title) };
    }
    return provider === 'noriva' || isConversationProvider(provider)
      ? { provider, name: providerNameOf(provider) }
      : { name: t('chat.thread-other') };
  };
}
