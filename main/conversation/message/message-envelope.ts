import {
  filledText,
  flagOf,
  mapOf,
  oneOf,
  present,
  readAll,
  recordOf,
  type StoredRecord,
  unlessEmpty,
} from '../../base/values/stored-values.ts';
import { MessageCompositionSchema } from '../contract/composition-schema.ts';
import { type ComposedView, composedCarried, composedView, type MessageComposition } from './composition.ts';
import {
  type ForwardedMessages,
  forwardedOf,
  type HandedSource,
  type HandedTodo,
  handedSourcesOf,
  handedTodoOf,
} from './handed-context.ts';

/** An existing conversation, or one that is still being started for an agent. */
export type MessageRecipient =
  { sessionId: string; provider?: undefined } | { sessionId?: undefined; provider: string };

interface ThreadMessage {
  messageId?: string;
  to: MessageRecipient[];
}

/** Who wrote a message between conversations, and to whom. */
export type ThreadInfo =
  | (ThreadMessage & { by: 'thread'; author: { sessionId: string; provider?: string }; needsReply?: true })
  | (ThreadMessage & {
      by: 'user' | 'noriva';
      /** The conversation it was written in. */
      source?: string;
    });

/** Reader id to the ISO time at which that reader read. */
export interface ReadStamps {
  readonly [reader: string]: string;
}

/** A copy of a message of another conversation: an answer brought here, one sent on from here, or a notice. */
export const COPIES = ['answer', 'mirror', 'notice'] as const;
export type CopyKind = (typeof COPIES)[number];

/** What a message brings along as composed, or as its older fields say. */
export interface CarriedContext {
  todo?: HandedTodo;
  sources?: HandedSource[];
  composition?: MessageComposition;
  composed?: ComposedView;
}

export interface MessageEnvelope extends CarriedContext {
  thread?: ThreadInfo;
  copy?: CopyKind;
  readBy?: ReadStamps;
  editedAt?: string;
  forwarded?: ForwardedMessages;
}

/** Fields without a value are left out by whoever puts the record together. */
export function envelopeOf(metadata: StoredRecord): MessageEnvelope {
  const task = recordOf(metadata.agentTurn);
  return {
    thread: threadOf(task),
    copy: oneOf(COPIES, task.copy),
    readBy: readStampsOf(metadata),
    editedAt: filledText(metadata.editedAt),
    forwarded: forwardedOf(task.forwarded) ?? forwardedOf(metadata.forwarded),
    ...carriedContextOf(task, metadata.composition),
  };
}

export function carriedContextOf(task: StoredRecord, otherComposition?: unknown): CarriedContext {
  const composed = composedView(task.composition) ?? composedView(otherComposition);
  const carried = composed && composedCarried(composed);
  return {
    todo: handedTodoOf(task.todo) ?? carried?.todo,
    sources: handedSourcesOf(task.sources) ?? unlessEmpty(carried?.sources ?? []),
    composition: composedOf(task.composition),
    composed,
  };
}

export function threadOf(task: StoredRecord): ThreadInfo | undefined {
  const message = {
    messageId: filledText(task.messageId),
    to: readAll(task.to, (entry): MessageRecipient | undefined => {
      const sessionId = filledText(recordOf(entry).sessionId);
      return sessionId ? { sessionId } : undefined;
    }),
  };
  const by = oneOf(['user', 'noriva', 'thread'], task.authorKind);
  if (!by) return undefined;
  if (by !== 'thread') return present<ThreadInfo>({ by, source: filledText(task.source), ...message });
  const author = recordOf(task.author);
  const sessionId = filledText(author.sessionId);
  if (!sessionId) return undefined;
  return present<ThreadInfo>({
    by,
    author: present({ sessionId, provider: filledText(author.provider) }),
    needsReply: flagOf(task.needsReply),
    ...message,
  });
}

/** The stored composition without its display fields, when it is one that could be sent again. */
export function composedOf(stored: unknown): MessageComposition | undefined {
  const composition = recordOf(stored);
  if (composition.parts === undefined) return undefined;
  const checked = MessageCompositionSchema.safeParse({
    v: composition.v,
    parts: Array.isArray(composition.parts) ? composition.parts.map(sentPart) : composition.parts,
    quotes: Array.isArray(composition.quotes) ? composition.quotes.map(sentQuote) : composition.quotes,
  });
  return checked.data;
}

function sentPart(stored: unknown): StoredRecord {
  const { kind, text, sessionId, type, id } = recordOf(stored);
  if (kind === 'text') return { kind, text };
  if (kind === 'mention') return { kind, sessionId };
  return { kind, type, id };
}

function sentQuote(stored: unknown): StoredRecord {
  const { sessionId, messageId, version } = recordOf(stored);
  return present({ sessionId, messageId, version });
}

export function readStampsOf(metadata: StoredRecord, key = 'readBy'): ReadStamps | undefined {
  return mapOf(metadata[key], filledText);
}

/** A to-do that was handed off from the inbox shows as its card. */
export function handedTodoText(metadata: StoredRecord): string | undefined {
  const id = filledText(recordOf(metadata.inboxHandOff).inboxItemId);
  return id && `@[todo:${id}]`;
}
