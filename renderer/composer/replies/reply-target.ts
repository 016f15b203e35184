/** The message that a draft replies to, and where such a reply goes. */
import { present } from '../../../main/base/values/stored-values.ts';
import { firstCodePoints } from '../../../main/base/values/text.ts';
import { COMPOSITION_LIMITS } from '../../../main/conversation/contract/limits.ts';
import { type ReplyReference, replyExcerpt } from '../../../main/conversation/message/message-reference.ts';
import { isConversationAgent } from '../../../main/conversation/threads/agent-providers.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import { plainText } from '../../../main/conversation/threads/preview-line.ts';
import { providerNameOf } from '../../kit/threads/agent-names.ts';
import { t } from '../../kit/translator.ts';

export interface ReplyTarget {
  messageId: string;
  /** "user", "noriva", an agent's provider, or a name as it is stored. */
  author: string;
  excerpt: string;
  text: string;
  /** The thread that holds the message, where the view knows it. */
  conversationId?: string;
  /** Where a message of the user went. */
  target?: string;
}

/** What a reply stands on: the user's notes, or an agent that is still at work. */
export interface ReplyBasis {
  notes?: boolean;
  agent?: string;
}

/** A message as a view shows it. */
export interface ShownMessage extends Omit<ReplyTarget, 'excerpt'> {
  replyTo?: ReplyReference;
  basis?: ReplyBasis;
}

export function replyTargetOf({
  messageId,
  author,
  text,
  conversationId,
  target,
}: ShownMessage): ReplyTarget {
  return present({
    messageId,
    author,
    excerpt: replyExcerpt(text),
    text: firstCodePoints(text, COMPOSITION_LIMITS.quoteChars),
    conversationId,
    target,
  });
}

/** "noriva", "agent", a stored target, or "reply_not_found" for a message that can't be answered. */
export function replyRoute(
  sent: { messageId: string } | undefined,
  stored: Pick<ReplyTarget, 'author' | 'target'> | undefined,
): string {
  if (!sent || stored?.author === 'noriva') return 'noriva';
  if (takesReplies(stored?.author)) return 'agent';
  return stored?.target ?? 'reply_not_found';
}

export function routeOfReply(target: Pick<ReplyTarget, 'messageId' | 'author' | 'target'>): string {
  return replyRoute(target, target);
}

function takesReplies(provider: string | undefined): provider is 'claude' | 'codex' {
  return provider === 'claude' || provider === 'codex';
}

export type ProviderLookup = (conversationId: string | undefined) => 'claude' | 'codex' | undefined;

export function providerLookup(
  conversations: readonly Pick<AgentConversationRow, 'sessionId' | 'provider'>[] = [],
): ProviderLookup {
  const providers = new Map<string | undefined, string>(
    conversations.map((row) => [row.sessionId, row.provider]),
  );
  return (conversationId) => {
    const provider = providers.get(conversationId);
    return takesReplies(provider) ? provider : undefined;
  };
}

export function authorName(author: string): string {
  if (author === 'user') return t('proposals.reply.you');
  return author === 'noriva' || isConversationAgent(author) ? providerNameOf(author) : author;
}

/** The user's words show as they were typed; everybody else writes Markdown. */
export function shownExcerpt(author: string, excerpt: string): string {
  return author === 'user' ? excerpt : plainText(excerpt);
}

export const QUOTE_LINES = 6;
const QUOTE_CHARS = 420;

/** Whether a quoted or sent text is shown folded. */
export function longQuote(text: string): boolean {
  return text.length > QUOTE_CHARS || text.split('\n').length > QUOTE_LINES;
}
