/** What a message hands over beside its words: files, a to-do, sessions, and messages of other conversations. */
import {
  filledText,
  flagOf,
  isRecord,
  numberOf,
  oneOf,
  present,
  readAll,
  recordOf,
  type StoredRecord,
  textOf,
  unlessEmpty,
} from '../../base/values/stored-values.ts';

/** A file that went up with a message. */
export interface FileReference {
  id: string;
  name: string;
  mime: string;
  bytes: number;
}

export interface HandedTodo {
  id: string;
  title: string;
  /** The to-do says what to do, in place of words. */
  instruction?: true;
}

export interface HandedSource {
  kind: 'session' | 'file';
  id: string;
  title?: string;
}

/** Who wrote a forwarded message: the user, the product AI, or an agent by its provider or conversation. */
export type ForwardedAuthor = 'user' | 'noriva' | StoredRecord;

export interface ForwardedMessage {
  eventId: string;
  messageId: string;
  author: string;
  by: ForwardedAuthor;
  text: string;
  edited?: true;
}

/** An excerpt of another conversation. */
export interface ForwardedMessages {
  sessionId: string;
  title: string | null;
  messages: ForwardedMessage[];
  /** How many messages of the excerpt were left out. */
  omitted: number;
  /** Earlier messages exist beyond the excerpt. */
  more?: true;
  anchor: string;
}

export function sentFiles(value: unknown): FileReference[] {
  return readAll(value, (entry) => {
    const file = recordOf(entry);
    const id = filledText(file.id);
    const name = filledText(file.name);
    const mime = filledText(file.mime);
    const bytes = numberOf(file.bytes);
    return id && name && mime && bytes !== undefined ? { id, name, mime, bytes } : undefined;
  });
}

export function handedTodoOf(value: unknown): HandedTodo | undefined {
  const todo = recordOf(value);
  const id = filledText(todo.id);
  const title = textOf(todo.title);
  if (!id || title === undefined) return undefined;
  return present<HandedTodo>({ id, title, instruction: flagOf(todo.instruction) });
}

const SOURCE_KINDS = ['session', 'file'] as const;

export function handedSourcesOf(value: unknown): HandedSource[] | undefined {
  return unlessEmpty(
    readAll(value, (entry) => {
      const source = recordOf(entry);
      const kind = oneOf(SOURCE_KINDS, source.kind);
      const id = filledText(source.id);
      return kind && id ? present<HandedSource>({ kind, id, title: filledText(source.title) }) : undefined;
    }),
  );
}

export function forwardedOf(value: unknown): ForwardedMessages | undefined {
  const forwarded = recordOf(value);
  const sessionId = filledText(forwarded.sessionId);
  if (!sessionId || !Array.isArray(forwarded.messages)) return undefined;
  return present<ForwardedMessages>({
    sessionId,
    title: textOf(forwarded.title) ?? null,
    messages: readAll(forwarded.messages, toForwardedMessage),
    omitted: numberOf(forwarded.omitted) ?? 0,
    more: flagOf(forwarded.more),
    anchor: textOf(forwarded.anchor) ?? '',
  });
}

function toForwardedMessage(value: unknown): ForwardedMessage | undefined {
  const message = recordOf(value);
  const eventId = filledText(message.eventId);
  const messageId = filledText(message.messageId);
  const by = forwardedAuthor(message.by);
  const text = textOf(message.text);
  if (!eventId || !messageId || !by || text === undefined) return undefined;
  const author = textOf(message.author) ?? '';
  return present<ForwardedMessage>({ eventId, messageId, author, by, text, edited: flagOf(message.edited) });
}

function forwardedAuthor(value: unknown): ForwardedAuthor | undefined {
  if (value === 'user' || value === 'noriva') return value;
  const isAgent =
    isRecord(value) && (typeof value.provider === 'string' || typeof value.conversationId === 'string');
  return isAgent ? value : undefined;
}
