/**
 * A message as it was composed: the typed words, the conversations it addresses, what it carries, and the
 * messages it quotes. Core and pages word it with the same functions. The check of a composition that comes
 * from outside stands apart, in `contract/composition-schema.ts`, so that pages need no validator.
 */
import {
  entryOf,
  filledText,
  isRecord,
  listOf,
  numberOf,
  present,
  readAll,
  recordOf,
  type StoredRecord,
  textOf,
} from '../../base/values/stored-values.ts';
import { firstCodePoints } from '../../base/values/text.ts';
import { COMPOSITION_LIMITS } from '../contract/limits.ts';

/** What a context part is called while it has no title. */
export const CONTEXT_LABELS = {
  todo: 'to-do',
  session: 'session',
  file: 'file',
  attachment: 'attachment',
} as const;
export type ContextType = keyof typeof CONTEXT_LABELS;

export interface TextPart {
  kind: 'text';
  text: string;
}

export interface MentionPart {
  kind: 'mention';
  sessionId: string;
}

export interface ContextPart {
  kind: 'context';
  type: ContextType;
  id: string;
}

export type CompositionPart = TextPart | MentionPart | ContextPart;

export interface QuoteReference {
  sessionId: string;
  messageId: string;
  version?: string;
}

export interface MessageComposition {
  v: 1;
  parts: CompositionPart[];
  quotes: QuoteReference[];
}

/** A quoted message as shown: its author by name, and its words. */
export interface Quote {
  author: string;
  text: string;
}

export interface Mention {
  sessionId: string;
  name?: string;
}

export interface ContextItem {
  type: ContextType;
  id: string;
  title?: string;
  mime?: string;
  bytes?: number;
}

export type ComposedSegment =
  | { kind: 'text'; text: string }
  | { kind: 'mention'; mention: Mention }
  | { kind: 'item'; item: ContextItem };

/** A stored composition as the pages draw it: words with pills among them. */
export interface ComposedView {
  /** The message as Markdown, without its pills. */
  words: string;
  segments: ComposedSegment[];
  mentions: Mention[];
  items: ContextItem[];
  /** The first quote, where it says which message it is of: a withdrawn message replies to it again. */
  quoted?: Quote & QuoteReference;
}

/** Names or titles by id. */
export interface Labels {
  readonly [id: string]: string;
}

type Titled<Part> = Part & { readonly title?: string };
type Named<Part> = Part & { readonly name?: string };
export type DisplayedPart = TextPart | Named<MentionPart> | Titled<ContextPart>;

export function compositionWords({ parts }: { readonly parts: readonly unknown[] }): string {
  return parts
    .map((part) => (isRecord(part) && typedText(part)) || '')
    .join('')
    .trim();
}

function typedText(part: StoredRecord): string | undefined {
  return part.kind === 'text' ? textOf(part.text) : undefined;
}

export interface CompositionContext {
  sources: { kind: 'session' | 'file'; id: string }[];
  attachmentIds: string[];
  todos?: { id: string }[];
}

/** What the message carries, by kind. */
export function compositionContext({
  parts,
}: {
  readonly parts: readonly CompositionPart[];
}): CompositionContext {
  const context: CompositionContext = { sources: [], attachmentIds: [] };
  for (const part of parts) {
    if (part.kind !== 'context') continue;
    if (part.type === 'attachment') context.attachmentIds.push(part.id);
    else if (part.type === 'todo') context.todos = [...(context.todos ?? []), { id: part.id }];
    else context.sources.push({ kind: part.type, id: part.id });
  }
  return context;
}

export function contextTitle(titles: Labels, { id, type }: ContextPart): string {
  return `[${entryOf(titles, id) || entryOf(titles, id.toLowerCase()) || CONTEXT_LABELS[type]}]`;
}

export function compositionMarkdown(
  { parts }: { readonly parts: readonly DisplayedPart[] },
  quotes: readonly Quote[],
  names: Labels,
  titles: Labels = {},
): string {
  const words = parts.map((part) => {
    if (part.kind === 'text') return part.text;
    if (part.kind === 'context') return part.title ? `[${part.title}]` : contextTitle(titles, part);
    return `@${part.name || entryOf(names, part.sessionId.toLowerCase()) || 'thread'}`;
  });
  return withQuotes(quotes, words.join('').trim());
}

function withQuotes(quotes: readonly Quote[], words: string): string {
  return [...quotes.map(quoteBlock), ...(words ? [words] : [])].join('\n\n');
}

function quoteBlock({ author, text }: Quote): string {
  const lines = quotedStart(text.trim()).split('\n');
  return [`> ${author}:`, ...lines.map((line) => (line === '' ? '>' : `> ${line}`))].join('\n');
}

function quotedStart(text: string): string {
  const start = firstCodePoints(text, COMPOSITION_LIMITS.quoteChars);
  return start.length < text.length ? `${start}…` : text;
}

/** Stands for a part that shows as something other than text, until the words around it are joined. */
const PLACEHOLDER = '\uF8F0';

export function composedView(composition: unknown): ComposedView | undefined {
  if (!isRecord(composition) || !Array.isArray(composition.parts)) return undefined;
  const parts = composition.parts.filter(isRecord);
  const quotes = listOf(composition.quotes);
  const quoted = toQuoted(quotes[0]);
  const typed = parts.map((part) => typedText(part) ?? PLACEHOLDER).join('');
  return present({
    words: withQuotes(readAll(quotes, toQuote), joined(typed).trim()),
    // The first has a line of its own over the message, if it can be found by it.
    segments: spaced(segmentsOf(parts, readAll(quoted ? quotes.slice(1) : quotes, toQuote))),
    mentions: readAll(parts, toMention),
    items: readAll(parts, toContextItem),
    quoted,
  });
}

function toQuoted(value: unknown): ComposedView['quoted'] {
  const { sessionId, messageId, author, text } = recordOf(value);
  if (typeof sessionId !== 'string' || typeof messageId !== 'string' || typeof author !== 'string') return;
  return { sessionId, messageId, author, text: textOf(text) ?? '' };
}

function toQuote(value: unknown): Quote | undefined {
  if (!isRecord(value) || typeof value.author !== 'string' || typeof value.text !== 'string')
    return undefined;
  return { author: value.author, text: value.text };
}

function toMention(part: unknown): Mention | undefined {
  const { kind, sessionId, name } = recordOf(part);
  if (kind !== 'mention' || typeof sessionId !== 'string') return undefined;
  return present({ sessionId, name: filledText(name) });
}

function toContextItem(part: unknown): ContextItem | undefined {
  const { kind, type, id, title, mime, bytes } = recordOf(part);
  if (kind !== 'context' || typeof id !== 'string' || !isContextType(type)) return undefined;
  return present({ type, id, title: filledText(title), mime: textOf(mime), bytes: numberOf(bytes) });
}

function isContextType(value: unknown): value is ContextType {
  return typeof value === 'string' && Object.hasOwn(CONTEXT_LABELS, value);
}

/**
 * Every run of placeholders, with the blanks around it, becomes one space. Cut and joined by hand: as one
 * pattern this takes a time that grows with the square of a long run of blanks.
 */
function joined(text: string): string {
  const pieces = text.split(/\uF8F0+/);
  const last = pieces.length - 1;
  return pieces.map((piece, at) => withoutBlanks(piece, at > 0, at < last)).join(' ');
}

function withoutBlanks(text: string, atStart: boolean, atEnd: boolean): string {
  const isBlank = (at: number) => text[at] === ' ' || text[at] === '\t';
  let start = 0;
  let end = text.length;
  while (atStart && start < end && isBlank(start)) start += 1;
  while (atEnd && end > start && isBlank(end - 1)) end -= 1;
  return text.slice(start, end);
}

type Pill = Exclude<ComposedSegment, { kind: 'text' }>;

/** Text and pills in turn. The quotes come first, with the first words. */
function segmentsOf(parts: readonly StoredRecord[], quotes: readonly Quote[]): ComposedSegment[] {
  const pills: Pill[] = [];
  const texts = [''];
  for (const part of parts) {
    const pill = pillOf(part);
    if (pill) {
      pills.push(pill);
      texts.push('');
    } else {
      texts[pills.length] += typedText(part) ?? PLACEHOLDER;
    }
  }
  return texts.flatMap((typed, at) => {
    const pill = pills[at];
    const words = at === 0 ? opening(quotes, joined(typed).trim(), pill) : joined(typed);
    const text = pill ? words : words.trimEnd();
    return [...(text ? [{ kind: 'text', text } as const] : []), ...(pill ? [pill] : [])];
  });
}

function opening(quotes: readonly Quote[], words: string, pill: Pill | undefined): string {
  const endsInQuote = quotes.length > 0 && words === '';
  return withQuotes(quotes, words) + (pill && endsInQuote ? '\n\n' : '');
}

/** Attachments are drawn as files below the words, not as pills. */
function pillOf(part: StoredRecord): Pill | undefined {
  const mention = toMention(part);
  if (mention) return { kind: 'mention', mention };
  const item = toContextItem(part);
  return item && item.type !== 'attachment' ? { kind: 'item', item } : undefined;
}

/** The parts with room between them: no pill touches a word or another pill. */
function spaced(segments: readonly ComposedSegment[]): ComposedSegment[] {
  const result: ComposedSegment[] = [];
  segments.forEach((segment, at) => {
    const [before, after] = [segments[at - 1], segments[at + 1]];
    if (segment.kind === 'text') {
      const start = before && !/^\s/.test(segment.text) ? ' ' : '';
      const end = after && segment.text.trimEnd() === segment.text ? ' ' : '';
      result.push({ kind: 'text', text: `${start}${segment.text}${end}` });
      return;
    }
    if (before && before.kind !== 'text') result.push({ kind: 'text', text: ' ' });
    result.push(segment);
  });
  return result;
}

export interface Carried {
  /** The first of the to-dos. */
  todo?: { id: string; title: string };
  todos: { id: string; title: string }[];
  sources: { kind: 'session' | 'file'; id: string; title?: string }[];
}

/** The to-dos, sessions and files that a message brought along. */
export function composedCarried({ items }: ComposedView): Carried {
  const todos: Carried['todos'] = [];
  const sources: Carried['sources'] = [];
  for (const { type, id, title } of items) {
    if (type === 'todo') todos.push({ id, title: title ?? '' });
    else if (type !== 'attachment') sources.push(present({ kind: type, id, title }));
  }
  return present({ todo: todos[0], todos, sources });
}
