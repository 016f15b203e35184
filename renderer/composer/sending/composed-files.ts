import { present } from '../../../main/base/values/stored-values.ts';
import type { ComposedView } from '../../../main/conversation/message/composition.ts';
import type { FileReference } from '../../../main/conversation/message/handed-context.ts';

/** The attachments of a stored message: a card for each that is known well enough, else a chip. */
export function composedFiles(
  view: Pick<ComposedView, 'items'>,
  carried: readonly FileReference[] = [],
): { cards: FileReference[]; chips: { id: string; title?: string }[] } {
  const cards: FileReference[] = [];
  const chips: { id: string; title?: string }[] = [];
  for (const { type, id, title, mime, bytes } of view.items) {
    if (type !== 'attachment') continue;
    const file = carried.find((each) => each.id === id);
    if (file) cards.push(file);
    else if (title && mime && bytes !== undefined) cards.push({ id, name: title, mime, bytes });
    else chips.push(present({ id, title }));
  }
  return { cards, chips };
}
