import { filledText, present, recordOf, unlessEmpty } from '../../base/values/stored-values.ts';
import { compositionWords } from './composition.ts';
import { type FileReference, sentFiles } from './handed-context.ts';
import { type CarriedContext, carriedContextOf } from './message-envelope.ts';
import { type QuoteExcerpt, quoteOf } from './message-reference.ts';

/** A message that went into a turn while it ran. */
export interface SteeredMessage extends CarriedContext {
  messageId: string;
  at?: string;
  /** Spoken into the ring. */
  ring?: true;
  quote?: QuoteExcerpt;
  attachments?: FileReference[];
}

export function steeredMessageOf(value: unknown): SteeredMessage | undefined {
  const message = recordOf(value);
  const messageId = filledText(message.messageId);
  if (!messageId) return undefined;
  return present<SteeredMessage>({
    messageId,
    at: filledText(message.at),
    ring: message.source === 'ring' ? true : undefined,
    quote: quoteOf(message.composition),
    attachments: unlessEmpty(sentFiles(message.attachments)),
    ...carriedContextOf(message),
  });
}

/** What a "steered" notice says: the words as composed, since the notice's own text may hold more. */
export function steeredWords(text: string, composition: unknown): string {
  const { parts } = recordOf(composition);
  return Array.isArray(parts) ? compositionWords({ parts }) : text;
}
