/** Turns a draft into the composition that is sent: its words, with mentions and items where their pills stand. */
import type {
  CompositionPart,
  ContextPart,
  MessageComposition,
} from '../../../main/conversation/message/composition.ts';
import { mentionFor } from '../../kit/references/file-mentions.ts';
import { type CarriedItem, heldRefOf } from '../draft/carried-item.ts';
import { idOf, MENTION_MARK } from '../draft/pill-marks.ts';
import { placePills } from './place-pills.ts';

export interface DraftContent {
  words: string;
  /** The text with its marks. Without it, mentions come before the words and items after them. */
  draft?: string;
  items?: readonly CarriedItem[];
  quote?: { messageId: string; conversationId?: string };
}

export interface AddressedDraft extends DraftContent {
  /** The one session that is mentioned, where there is no list. */
  mention?: string;
  /** Each with the id of its pill. */
  mentions?: readonly { sessionId: string; id?: string }[];
  /** The conversation that the message is written in, which never mentions itself. */
  from: string;
}

type Piece = string | CompositionPart;

const sameSession = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();
const mentionPart = (sessionId: string): CompositionPart => ({ kind: 'mention', sessionId });

export function compositionFor(message: AddressedDraft): MessageComposition {
  const { words, draft, items = [], quote, from } = message;
  const { wanted, sessionOf } = mentionsOf(message);
  const { pieces, mentioned } =
    draft === undefined
      ? { pieces: [words, ...contextParts(items)], mentioned: [] }
      : draftParts(draft, items, sessionOf);
  const unplaced = wanted.filter((session) => !mentioned.some((other) => sameSession(session, other)));
  return {
    v: 1,
    parts: joined([...unplaced.map(mentionPart), ...pieces]),
    quotes: quote ? [{ sessionId: quote.conversationId ?? from, messageId: quote.messageId }] : [],
  };
}

/** A message to the product AI travels as words alone, unless it carries a to-do. */
export function chatComposition({
  chat = '',
  ...content
}: DraftContent & { items: readonly CarriedItem[]; chat?: string }): MessageComposition | undefined {
  if (!content.items.some(({ kind }) => kind === 'todo')) return undefined;
  const composition = compositionFor({ ...content, from: chat });
  const files = content.items.flatMap((item): ContextPart[] =>
    item.kind === 'library' ? [{ kind: 'context', type: 'file', id: item.fileId }] : [],
  );
  return { ...composition, parts: joined([...composition.parts, ...files]) };
}

/** The carried to-dos and sessions, each once. */
export function contextParts(items: readonly CarriedItem[]): ContextPart[] {
  return joined(items.flatMap((item) => contextPart(item) ?? [])).filter((part) => part.kind === 'context');
}

function contextPart(item: CarriedItem): ContextPart | undefined {
  const held = heldRefOf(item);
  return held && held.kind !== 'file' ? { kind: 'context', type: held.kind, id: held.id } : undefined;
}

function mentionsOf({ mention, mentions = [], from }: AddressedDraft) {
  const given = mentions.length === 0 && mention ? [{ sessionId: mention, id: undefined }] : mentions;
  const others = given.filter(({ sessionId }) => !sameSession(sessionId, from));
  const wanted = others
    .map(({ sessionId }) => sessionId)
    .filter((session, at, all) => all.findIndex((other) => sameSession(session, other)) === at);
  const single = mention && !sameSession(mention, from) ? mention : wanted[0];
  const sessionOf = (mark: string) =>
    mark === MENTION_MARK
      ? single
      : others.find(({ id }) => id !== undefined && id === idOf(mark))?.sessionId;
  return { wanted, sessionOf };
}

function draftParts(
  draft: string,
  items: readonly CarriedItem[],
  sessionOf: (mark: string) => string | undefined,
): { pieces: Piece[]; mentioned: string[] } {
  const mentioned: string[] = [];
  const { pieces, placed } = placePills<Piece>(
    draft,
    items,
    (item) => (item.kind === 'mention' ? mentionFor(item.path) : contextPart(item)),
    (mark) => {
      const session = sessionOf(mark);
      if (!session || mentioned.some((other) => sameSession(session, other))) return undefined;
      mentioned.push(session);
      return mentionPart(session);
    },
  );
  const unplaced = items.filter((item) => !placed.has(item));
  const paths = unplaced.flatMap((item) => (item.kind === 'mention' ? ` ${mentionFor(item.path)}` : []));
  return { pieces: [...pieces, ...paths, ...contextParts(unplaced)], mentioned };
}

/** The pieces as parts: no text is empty or stands beside another, and no context stands twice. */
function joined(pieces: readonly Piece[]): CompositionPart[] {
  const parts: CompositionPart[] = [];
  for (const piece of pieces) {
    const part: CompositionPart = typeof piece === 'string' ? { kind: 'text', text: piece } : piece;
    const last = parts.at(-1);
    if (part.kind === 'text' && last?.kind === 'text') {
      parts[parts.length - 1] = { kind: 'text', text: last.text + part.text };
    } else if (isNews(part, parts)) {
      parts.push(part);
    }
  }
  return parts;
}

function isNews(part: CompositionPart, parts: readonly CompositionPart[]): boolean {
  if (part.kind === 'text') return part.text !== '';
  if (part.kind === 'mention') return true;
  return !parts.some((other) => other.kind === 'context' && other.type === part.type && other.id === part.id);
}
