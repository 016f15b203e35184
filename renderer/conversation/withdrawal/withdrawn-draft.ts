/** A sent message, as the draft that it once was. */
import type { ContextItem } from '../../../main/conversation/message/composition.ts';
import type { FileReference } from '../../../main/conversation/message/handed-context.ts';
import { quotedAuthorOf } from '../../../main/conversation/message/message-reference.ts';
import type { UserMessage } from '../../../main/conversation/message-list/conversation-message.ts';
import { type CarriedItem, heldRefOf } from '../../composer/draft/carried-item.ts';
import { pillMark } from '../../composer/draft/pill-marks.ts';
import { type ReplyTarget, replyTargetOf } from '../../composer/replies/reply-target.ts';
import { referenceNamer } from '../../kit/references/reference-names.ts';

/**
 * What the composer needs to hold a sent message again: a text with a mark for each item of a
 * composition, the items themselves, and the message it replied to.
 */
export interface WithdrawnDraft {
  /** With the marks of its items. */
  text: string;
  /**
   * In the order in which their marks stand in the text when the message had a composition,
   * otherwise in the order of its attachments.
   */
  items: readonly CarriedItem[];
  quote?: ReplyTarget;
}

type SentMessage = Pick<UserMessage, 'text' | 'attachments' | 'composition' | 'composed'>;

/** It comes back without the threads that it mentioned. */
export function withdrawnDraft({
  text,
  attachments = [],
  composition,
  composed,
}: SentMessage): WithdrawnDraft {
  // Without a composition nothing says where the items stood, so the text comes back as it is,
  // with no marks put in and no quote.
  if (!composition) return { text, items: attachments.map(sentItem) };

  // A composition names its items by id alone. What a file is called and how large it is comes
  // from the attachments, and a title from the composed items.
  const files = new Map(attachments.map((file) => [file.id, file]));
  const titles = new Map(composed?.items.map(({ id, title }) => [id, title]));
  // Texts and items stay in one list, so that each mark later falls where its item stood. A part
  // of another kind, or one whose attachment is gone, gives an empty array and leaves neither mark
  // nor item.
  const pieces = composition.parts.flatMap((part): (string | CarriedItem)[] => {
    if (part.kind === 'text') return [part.text];
    return part.kind === 'context' ? itemOf({ ...part, title: titles.get(part.id) }, files) : [];
  });
  const quoted = composed?.quoted;
  return {
    text: pieces
      .map((piece) => (typeof piece === 'string' ? piece : pillMark(piece.id)))
      .join('')
      .trim(),
    items: pieces.filter((piece) => typeof piece !== 'string'),
    quote:
      quoted &&
      replyTargetOf({ ...quoted, author: quotedAuthorOf(quoted.author), conversationId: quoted.sessionId }),
  };
}

/** A composition says which items a message carries, and not always what they are called. */
export async function withItemNames(
  api: Parameters<typeof referenceNamer>[0],
  draft: WithdrawnDraft,
): Promise<WithdrawnDraft> {
  // One namer serves the whole draft.
  const nameOf = referenceNamer(api);
  const named = draft.items.map(async (item) => {
    // An empty name is what itemOf leaves when it got no title. An item that has a name already,
    // or has no reference to look up, goes through unchanged.
    const reference = item.name === '' ? heldRefOf(item) : undefined;
    return reference ? { ...item, name: await nameOf(reference) } : item;
  });
  // The lookups run side by side and the items keep their order. If one of them rejects, the whole
  // draft does.
  return { ...draft, items: await Promise.all(named) };
}

/**
 * Gives an array of one item or none, so that a caller's flatMap drops what can't be restored.
 */
export function itemOf(
  { type, id, title = '' }: ContextItem,
  files: ReadonlyMap<string, FileReference>,
): CarriedItem[] {
  const named = { id: `${type}:${id}`, name: title };
  if (type === 'file') return [{ ...named, kind: 'library', fileId: id }];
  if (type === 'session') return [{ ...named, kind: 'session', sessionId: id }];
  if (type === 'todo') return [{ ...named, kind: 'todo', todoId: id }];
  // Whatever is left of the types must be among the message's own attachments, and is dropped if
  // it isn't.
  const file = files.get(id);
  return file ? [sentItem(file)] : [];
}

/**
 * The prefix keeps these ids apart from those that itemOf builds, while attachmentId holds the
 * bare one.
 */
export function sentItem({ id, name, mime, bytes }: FileReference): CarriedItem {
  return { kind: 'sent', id: `sent:${id}`, attachmentId: id, name, mime, bytes };
}
