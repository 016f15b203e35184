/** A message as the product AI reads it: each library item stands in the words as its reference. */
import { askMessage } from '../../../main/conversation/message/reference-tokens.ts';
import type { AskItem } from '../../kit/detail-head/ask-pane.ts';
import { type CarriedItem, heldRefOf } from '../draft/carried-item.ts';
import { placePills } from './place-pills.ts';

/** Items without a pill come first, then `also`. */
export function askText(draft: string, items: readonly CarriedItem[], also: readonly AskItem[] = []): string {
  const { pieces, placed } = placePills(draft, items, referenceOf);
  const leading = items.flatMap((item) => (placed.has(item) ? [] : (referenceOf(item) ?? [])));
  return [...leading, askMessage(also, pieces.join(''))].join(' ');
}

export function referenceOf(item: CarriedItem): string | undefined {
  const held = heldRefOf(item);
  return held && `@[${held.kind}:${held.id}]`;
}
