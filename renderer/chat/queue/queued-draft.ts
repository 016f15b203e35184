/** A message of the server's queue, as the draft that it once was. */
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { ChatQueueRow } from '../../../main/chat/chat-queue.ts';
import type { ItemReference } from '../../../main/conversation/message/item-reference.ts';
import { splitReferences } from '../../../main/conversation/message/reference-tokens.ts';
import type { CarriedItem } from '../../composer/draft/carried-item.ts';
import { pillMark } from '../../composer/draft/pill-marks.ts';
import type { WithdrawnDraft } from '../../conversation/withdrawal/withdrawn-draft.ts';
import { referenceName } from '../../kit/references/reference-names.ts';

type QueuedWords = Pick<ChatQueueRow, 'text' | 'composed' | 'again'>;

export async function queuedDraft(
  api: Pick<BridgeObject, 'library'>,
  row: QueuedWords,
): Promise<WithdrawnDraft> {
  const parts = await Promise.all(
    partsOf(row).map(async (part) =>
      typeof part === 'string' ? part : stripItemOf(part, await referenceName(api, part)),
    ),
  );
  const { messageId = '', author, excerpt = '' } = row.again?.replyTo ?? {};
  return {
    text: parts
      .map((part) => (typeof part === 'string' ? part : pillMark(part.id)))
      .join('')
      .trim(),
    items: parts.filter((part) => typeof part !== 'string'),
    quote: author ? { messageId, author, excerpt, text: excerpt } : undefined,
  };
}

function partsOf({ composed, again, text = '' }: QueuedWords): (string | ItemReference)[] {
  if (!composed) return splitReferences(text);
  const references = composed.items.flatMap(({ type, id }) =>
    type === 'attachment' ? [] : { kind: type, id },
  );
  return [again?.words ?? composed.words, ...references];
}

export function stripItemOf({ kind, id }: ItemReference, name: string): CarriedItem {
  const named = { id: `${kind}:${id}`, name };
  if (kind === 'file') return { ...named, kind: 'library', fileId: id };
  return kind === 'session' ? { ...named, kind, sessionId: id } : { ...named, kind, todoId: id };
}
