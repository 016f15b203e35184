/** A reply goes to whoever owns the message that it answers. */
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { ThreadRecipient } from '../../composer/recipients/recipient.ts';
import { type ReplyTarget, routeOfReply } from '../../composer/replies/reply-target.ts';
import { providerNameOf } from '../../kit/threads/agent-names.ts';

/** Absent for a message that can't be replied to. */
export type ReplyPlace = 'here' | Omit<ThreadRecipient, 'kind'> | undefined;

export function placeFromChat(
  target: ReplyTarget,
  chatId: string | undefined,
  conversations: readonly Pick<AgentConversationRow, 'sessionId' | 'provider' | 'title'>[],
): ReplyPlace {
  const route = routeOfReply(target);
  if (route === 'reply_not_found') return undefined;
  if (route !== 'agent') return 'here';
  return conversations.find(({ sessionId }) => sessionId === target.conversationId && sessionId !== chatId);
}

/** `handedBy` is the chat that handed the work to the conversation. */
export function placeFromConversation(
  target: ReplyTarget,
  conversationId: string,
  handedBy?: string,
): ReplyPlace {
  if (target.conversationId === conversationId) return 'here';
  const sessionId = target.conversationId ?? handedBy;
  if (!sessionId || routeOfReply(target) !== 'noriva') return undefined;
  return { sessionId, provider: 'noriva', title: providerNameOf('noriva') };
}
