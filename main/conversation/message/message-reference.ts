/** How a message points at another one: as an answer to it, or with a quote from it. */
import { filledText, listOf, present, recordOf } from '../../base/values/stored-values.ts';
import { firstCodePoints, normalizeLine } from '../../base/values/text.ts';
import { MESSAGE_LIMITS } from '../contract/limits.ts';

/** The message that this one answers. */
export interface ReplyReference {
  messageId: string;
  author: string;
  excerpt?: string;
}

export interface QuoteExcerpt {
  author: string;
  excerpt: string;
}

/** What a message replies to, from a record with a `replyTo`: an event's metadata or its task record. */
export function replyToOf(value: unknown): ReplyReference | undefined {
  const replyTo = recordOf(recordOf(value).replyTo);
  const messageId = filledText(replyTo.messageId);
  const author = filledText(replyTo.author);
  return messageId && author
    ? present({ messageId, author, excerpt: filledText(replyTo.excerpt) })
    : undefined;
}

/** Marks a message of the product AI that drew on a meeting's notes. */
export function replyBasisOf(value: unknown): 'notes' | undefined {
  return value === 'notes' ? 'notes' : undefined;
}

/** The author id behind the name that a quote shows, written exactly so. */
export function quotedAuthorOf(name: string): string {
  return QUOTED_AUTHORS.get(name) ?? name;
}

const QUOTED_AUTHORS = new Map([
  ['The user', 'user'],
  ['Noriva', 'noriva'],
  ['Claude', 'claude'],
  ['Codex', 'codex'],
]);

/** The first quote of a stored composition. Its author may be written in any case. */
export function quoteOf(composition: unknown): QuoteExcerpt | undefined {
  for (const entry of listOf(recordOf(composition).quotes)) {
    const quote = recordOf(entry);
    const author = filledText(quote.author);
    const text = filledText(quote.text);
    if (author && text) return { author: authorInAnyCase(author), excerpt: replyExcerpt(text) };
  }
}

function authorInAnyCase(author: string): string {
  const name = author.toLowerCase();
  if (name === 'the user') return 'user';
  return ['claude', 'codex', 'noriva'].includes(name) ? name : author;
}

export function replyExcerpt(text: string): string {
  return firstCodePoints(normalizeLine(text), MESSAGE_LIMITS.excerptChars);
}
