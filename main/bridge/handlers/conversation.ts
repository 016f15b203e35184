/*
 * Answers a page's requests about its conversation after checking the chat id. Selecting a chat is
 * turned into a report of what is shown; the other requests go straight to the service.
 */
import { UUID_IN_ANY_CASE } from '../../base/values/ids.ts';
import type { ConversationActivity } from '../../chat/current-conversation.ts';
import { flag, matching, optional } from '../checks/values.ts';
import { type Handlers, handle, type ServiceOf } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Conversation = typeof IpcInvoke.conversation;

export interface ConversationDeps {
  /**
   * There is no select here because the handler expresses it through report.
   */
  conversation: Omit<ServiceOf<Conversation>, 'select'> & {
    report: (activity: ConversationActivity) => void;
  };
}

export function conversationHandlers({ conversation }: ConversationDeps): Handlers<Conversation> {
  return {
    select: handle((chat) => conversation.report({ kind: 'shown', sessionId: chatId(chat) })),
    renew: handle((chat, now) => conversation.renew(chatId(chat), flag(now, 'now'))),
    movedOn: handle((shown) => conversation.movedOn(optional(shown, chatId))),
  };
}

/**
 * Letters of either case are accepted, and other text is refused.
 */
function chatId(value: unknown): string {
  return matching(value, UUID_IN_ANY_CASE, 'chat');
}
