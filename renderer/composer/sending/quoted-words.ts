/** A draft for receivers that take words only: its quote and its items are written out as Markdown. */
import { present } from '../../../main/base/values/stored-values.ts';
import { compositionMarkdown, type DisplayedPart } from '../../../main/conversation/message/composition.ts';
import { type CarriedItem, heldRefOf } from '../draft/carried-item.ts';
import { authorName, type ReplyTarget } from '../replies/reply-target.ts';

export type QuotedMessage = Pick<ReplyTarget, 'messageId'> & Partial<ReplyTarget>;

export function saysSomething(words: string): boolean {
  return /[^\s\0]/.test(words);
}

export function draftMarkdown(
  words: string,
  quote: QuotedMessage | undefined,
  items: readonly CarriedItem[],
  mention?: string,
): string {
  const labels = items.flatMap((item): DisplayedPart[] => {
    if (item.kind === 'mention') return [];
    const { kind: type, id } = heldRefOf(item) ?? { kind: 'file', id: item.id };
    return [{ kind: 'context', type, id, title: item.name }];
  });
  const text = mention ? `@${mention} ${words}` : words;
  const quotes = quote
    ? [{ author: authorName(quote.author ?? ''), text: quote.text ?? quote.excerpt ?? '' }]
    : [];
  return compositionMarkdown({ parts: [{ kind: 'text', text }, ...labels] }, quotes, {});
}

interface Route {
  /** The conversation that the message goes to, and the one that it is written in. */
  to?: string;
  here?: string;
  items?: readonly CarriedItem[];
  mention?: string;
}

/** A reply within one conversation points at its message; a quote from another is written out. */
export function quotedWords(
  words: string,
  quote: QuotedMessage | undefined,
  { to, here, items = [], mention }: Route = {},
): { message: string; replyTo?: { messageId: string } } {
  const replyTo =
    quote && to && (quote.conversationId ?? here) === to ? { messageId: quote.messageId } : undefined;
  if (!saysSomething(words)) return present({ message: draftMarkdown('', quote, items, mention), replyTo });
  return present({ message: !quote || replyTo ? words : draftMarkdown(words, quote, []), replyTo });
}

/** The first message of a new thread, which must say something unless a to-do speaks for it. */
export function startMessage(
  words: string,
  quote: QuotedMessage | undefined,
  items: readonly CarriedItem[],
  here?: string,
  mention?: string,
): { words: string; replyTo?: string } {
  const speaks = saysSomething(words) || items.some(({ kind }) => kind === 'todo');
  return present({
    words: speaks ? words : quotedWords('', quote, { here, items, mention }).message,
    replyTo: quote?.messageId,
  });
}
