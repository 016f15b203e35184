/** Whether two presses of Send send the same thing. */
import type { CompositionPart, MessageComposition } from '../../../main/conversation/message/composition.ts';
import { type CarriedItem, thingOf } from '../draft/carried-item.ts';
import { idsIn, isMentionId } from '../draft/pill-marks.ts';
import { compositionFor, type DraftContent } from './composition-for.ts';

/** Under what name each kind of file counts. To-dos and sessions have none: the composition holds them. */
const FILE_KEYS: { readonly [Kind in CarriedItem['kind']]?: string } = {
  device: 'path',
  pasted: 'pasted',
  library: 'file',
  mention: 'folder',
  sent: 'sent',
};

export function draftIdentity({
  words,
  draft,
  items = [],
  quote,
  to = '',
  from,
}: DraftContent & { to?: string; from: string }): string {
  const files = items.flatMap((item) =>
    FILE_KEYS[item.kind] ? `${FILE_KEYS[item.kind]}:${thingOf(item)}` : [],
  );
  const mentionOrder = idsIn(draft ?? '').filter(isMentionId);
  const said = compositionKey(compositionFor({ words, draft, items, quote, from }));
  return JSON.stringify([said, to, files, ...(mentionOrder.length > 0 ? [mentionOrder] : [])]);
}

/** Leaves out the names and titles that stored compositions carry. */
export function compositionKey({ v, parts, quotes }: MessageComposition): string {
  return JSON.stringify({
    v,
    parts: parts.map(bare),
    quotes: quotes.map(({ sessionId, messageId, version }) => ({
      sessionId: sessionId.toLowerCase(),
      messageId,
      version,
    })),
  });
}

function bare(part: CompositionPart): CompositionPart {
  if (part.kind === 'text') return { kind: part.kind, text: part.text };
  if (part.kind === 'mention') return { kind: part.kind, sessionId: part.sessionId.toLowerCase() };
  return {
    kind: part.kind,
    type: part.type,
    id: part.type === 'attachment' ? part.id : part.id.toLowerCase(),
  };
}
