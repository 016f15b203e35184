import { writeQuote } from '../draft/draft-store.ts';
import type { ThreadRecipient } from '../recipients/recipient.ts';
import { setRecipients } from '../recipients/recipient-store.ts';
import type { ReplyTarget } from './reply-target.ts';

export type RepliedThread = Omit<ThreadRecipient, 'kind'>;

/** Makes a draft the reply to a message: to that thread alone, or to the one that it is written in. */
export function replyInDraft(key: string, target: ReplyTarget, thread?: RepliedThread) {
  if (!thread) {
    setRecipients(key, []);
    return writeQuote(key, target);
  }
  const { sessionId, provider, title } = thread;
  setRecipients(key, [{ kind: 'thread', sessionId, provider, title }]);
  writeQuote(key, { ...target, conversationId: target.conversationId ?? sessionId });
}
