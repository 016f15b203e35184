/** The account's main chat: with the product AI, or with an agent that the user chose for it. */
import {
  type ConversationProvider,
  providerName,
} from '../../../main/conversation/threads/agent-providers.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';

export interface MainChat {
  sessionId: string;
  kind: 'chat' | 'agent';
  provider: 'noriva' | ConversationProvider;
  title: string;
}

type ConversationRow = AgentConversationRow & { main?: true };

export function mainChatOf(
  chats: readonly LibraryChat[] = [],
  conversations: readonly ConversationRow[] = [],
): MainChat | undefined {
  const chat = chats.find(({ main }) => main);
  if (chat) return { sessionId: chat.id, kind: 'chat', provider: 'noriva', title: chat.title };
  const conversation = conversations.find(({ main }) => main);
  if (!conversation) return undefined;
  const { sessionId, provider, title } = conversation;
  return { sessionId, kind: 'agent', provider, title };
}

interface ThreadRow {
  title: string;
  todoId?: string;
  automationId?: string;
  shared?: unknown;
  pending?: boolean;
  asking?: boolean;
}

/** Whether a thread may be the main chat: not one that belongs to something else, or isn't there yet. */
export function mayBeMainChat({ todoId, automationId, shared, pending, asking }: ThreadRow): boolean {
  return !todoId && !automationId && !shared && !pending && !asking;
}

/** Who answers in it. */
export function executorName(mainChat: MainChat | undefined): string {
  return mainChat?.kind === 'agent' ? providerName(mainChat.provider) : 'Noriva';
}
