import { useState } from 'react';
import { type ListSelection, NO_SELECTION, only, pruneSelection } from './list-selection.ts';

/** Follows the rows as they leave the list, and the page as it goes to another row by itself. */
export function useStoredSelection(
  given: readonly string[],
  selectedId: string | undefined,
  selecting: boolean,
) {
  // With the order that it was made for: only in another one can rows be missing.
  const [stored, setStored] = useState({ selection: NO_SELECTION, order: given, selectedId });
  // A screen may make its list of ids anew at each drawing.
  const order = isSameOrder(stored.order, given) ? stored.order : given;
  const pruned = stored.order === order ? stored.selection : pruneSelection(stored.selection, order);

  const wentElsewhere =
    selectedId !== undefined && selectedId !== stored.selectedId && selectedId !== pruned.focus;
  // Also when the page's row comes into the list only now: the next click or key goes on from what is seen.
  const startsAtPage = wentElsewhere || (!selecting && isBlank(pruned));
  const selection = startsAtPage ? atPage(order, selectedId) : pruned;

  if (selection !== stored.selection || order !== stored.order || selectedId !== stored.selectedId)
    setStored({ selection, order, selectedId });
  const store = (next: ListSelection) => setStored({ selection: next, order, selectedId });
  return [selection, store] as const;
}

function isSameOrder(one: readonly string[], other: readonly string[]): boolean {
  return one === other || (one.length === other.length && one.every((id, place) => id === other[place]));
}

function isBlank({ ids, anchor, focus }: ListSelection): boolean {
  return ids.size === 0 && anchor === undefined && focus === undefined;
}

function atPage(order: readonly string[], selectedId: string | undefined): ListSelection {
  return selectedId !== undefined && order.includes(selectedId) ? only(selectedId) : NO_SELECTION;
}
