import { createHash } from 'node:crypto';
import type { ConversationMessage } from '../../conversation/message-list/conversation-message.ts';
import type { AnyConversation, ConversationNews } from './conversation-news.ts';

/** More than all windows show at once. One that was forgotten is simply told whole. */
const FOLLOWED = 32;

/** What stood at a place of a conversation, and since which revision. Nothing of its words is kept. */
interface Mark {
  digest: string;
  since: number;
}

/** Tells what is new in a conversation to a page that has it at some revision; at 0, it has nothing. */
export function createConversationRevisions() {
  const followed = new Map<string, Mark[]>();
  const digests = new WeakMap<ConversationMessage, string>();
  let newest = 0;

  function keep(sessionId: string, marks: Mark[]) {
    followed.delete(sessionId);
    followed.set(sessionId, marks);
    const [oldest] = followed.keys();
    if (followed.size > FOLLOWED && oldest !== undefined) followed.delete(oldest);
  }

  function digestOf(message: ConversationMessage): string {
    const known = digests.get(message);
    if (known !== undefined) return known;
    const digest = createHash('sha256').update(JSON.stringify(message)).digest('base64');
    digests.set(message, digest);
    return digest;
  }

  return function newsOf(conversation: AnyConversation | undefined, held: number): ConversationNews {
    if (!conversation || conversation.provider === 'tovra') return { whole: conversation ?? null };
    const { messages, ...head } = conversation;
    const known = followed.get(head.sessionId) ?? [];
    const next = ++newest;
    const marked = messages.map((message, place) => {
      const digest = digestOf(message);
      const mark = known[place];
      return { place, message, mark: mark?.digest === digest ? mark : { digest, since: next } };
    });
    keep(
      head.sessionId,
      marked.map(({ mark }) => mark),
    );

    return {
      head: { ...head, revision: marked.reduce((latest, { mark }) => Math.max(latest, mark.since), 0) },
      length: messages.length,
      changed: marked.filter(({ mark }) => mark.since > held).map(({ place, message }) => [place, message]),
    };
  };
}
