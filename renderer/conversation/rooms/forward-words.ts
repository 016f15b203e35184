/** What the card of a forwarded chat says. */
import { textOf } from '../../../main/base/values/stored-values.ts';
import type {
  ForwardedMessage,
  ForwardedMessages,
} from '../../../main/conversation/message/handed-context.ts';
import { isConversationProvider, providerName } from '../../../main/conversation/threads/agent-providers.ts';
import type { MarkedProvider } from '../../kit/marks/agent-mark.tsx';
import { providerNameOf } from '../../kit/threads/agent-names.ts';
import { t } from '../../kit/translator.ts';
import { memberName } from './member-name.tsx';
import { NORIVA, type Room } from './room.ts';

/**
 * The order of the cases matters. An empty list gets the bare caption whatever the counts say, and
 * `more` is asked before `omitted`, so a total appears only when `more` is unset. Three messages
 * with 5 omitted read "the latest 3 of 8"; with `more` set as well, just "the latest 3".
 */
export function forwardCaption({ messages, omitted, more }: ForwardedMessages): string {
  const count = messages.length;
  if (count === 0) return t('room.forward-pointer');
  if (more) return t('room.forward-latest-only', { count });
  return omitted > 0
    ? t('room.forward-latest', { count, total: count + omitted })
    : t('room.forward-caption', { count });
}

/** What the recipient wasn't given, but can find. */
export function lookUpLine({ omitted, more }: ForwardedMessages, name: string): string | undefined {
  // A known count wins over `more`: with 5 omitted and `more` set, the line still speaks of the
  // other 5.
  if (omitted > 0) return t('room.forward-more', { name, count: omitted });
  return more && t('room.forward-earlier', { name });
}

/** Who wrote a forwarded line. No mark stands for an agent that this version doesn't know. */
export function lineAuthor(
  { by, author }: Pick<ForwardedMessage, 'by' | 'author'>,
  room: Room | undefined,
): { mark?: MarkedProvider | 'user'; name?: string } {
  if (by === 'user') return { mark: by };
  if (by === NORIVA) return { mark: by, name: providerNameOf(by) };
  const thread = textOf(by.conversationId);
  if (thread !== undefined) {
    const member = room?.member(thread);
    // A thread that the room doesn't list, or a missing room, falls back to the name stored with
    // the message.
    return member ? { mark: member.provider, name: memberName(member) } : { mark: 'claude', name: author };
  }
  // Reached only when `by` holds no usable conversation id, so the provider is all there is to go
  // by.
  const { provider } = by;
  return isConversationProvider(provider)
    ? { mark: provider, name: providerName(provider) }
    : { name: author };
}
