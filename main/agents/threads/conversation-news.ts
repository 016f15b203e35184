/**
 * A conversation is read again at every step of its running turn, and all its other turns are as they were. So a page
 * says which revision it has, and is told only the messages that changed since, and of a turn's steps only the new ones.
 */
import type { TurnItem } from '../../conversation/events/turn-item.ts';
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
      changed: ChangedMessage[];
    };

/** Of a turn's first steps so many are as they were. They don't cross again. */
export type ChangedMessage = [place: number, message: ConversationMessage, sameSteps: number];

/** `held` is the conversation whose revision was named in asking. What didn't change stays the very same. */
export function withNews(
  held: AgentConversation | undefined,
  news: ConversationNews,
): AnyConversation | null {
  if ('whole' in news) return news.whole;
  const messages = held?.messages.slice(0, news.length) ?? [];
  for (const [place, message, sameSteps] of news.changed) {
    const before = messages[place];
    messages[place] =
      before?.kind === 'agent' ? withSteps(message, before.turn.items.slice(0, sameSteps)) : message;
  }
  return { ...news.head, messages };
}

function withSteps(message: ConversationMessage, before: readonly TurnItem[]): ConversationMessage {
  if (message.kind === 'user' || before.length === 0) return message;
  return { ...message, turn: { ...message.turn, items: [...before, ...message.turn.items] } };
}
