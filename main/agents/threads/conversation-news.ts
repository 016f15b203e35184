/**
 * A conversation is read again at every step of its running turn, and all its other turns are as they were. So a page
 * says which revision it has, and is told only the messages that changed since.
 */
import type { ConversationMessage } from '../../conversation/message-list/conversation-message.ts';
import type { TovraConversation } from '../../conversation/threads/tovra.ts';
import type { ReadState } from '../../library/records/library-session.ts';
import type { AgentConversation } from './agent-conversation.ts';

export type AnyConversation = AgentConversation | (TovraConversation & ReadState);

export type ConversationNews =
  | { whole: AnyConversation | null }
  | {
      head: Omit<AgentConversation, 'messages'>;
      /** How many messages it has now. */
      length: number;
      changed: [place: number, message: ConversationMessage][];
    };

/** `held` is the conversation whose revision was named in asking. What didn't change stays the very same. */
export function withNews(
  held: AgentConversation | undefined,
  news: ConversationNews,
): AnyConversation | null {
  if ('whole' in news) return news.whole;
  const messages = held?.messages.slice(0, news.length) ?? [];
  for (const [place, message] of news.changed) messages[place] = message;
  return { ...news.head, messages };
}
