/** A long list shows its first few rows, and never hides the one that is open. */
import type { ThreadEntry } from './thread-entries.ts';
import { rowsOfTree, type ThreadTree } from './thread-trees.ts';

export const TREES_SHOWN = 10;
export const THREADS_SHOWN = 3;
/** How many rows of a flat list are shown. */
export const SHOWN = 5;

export interface ListCut<Item> {
  shown: readonly Item[];
  hidden: number;
  /** Rows among the hidden items. One that needs the user isn't counted as unread too. */
  needsYou: number;
  unread: number;
}

export function cut<Item>(
  items: readonly Item[],
  limit: number,
  rowsOf: (item: Item) => readonly ThreadEntry[],
  open: readonly string[] = [],
): ListCut<Item> {
  let end = Math.min(limit, items.length);
  let needsYou = 0;
  let unread = 0;
  for (let place = end; place < items.length; place++) {
    const item = items[place];
    let holdsOpen = false;
    for (const row of item ? rowsOf(item) : []) {
      holdsOpen ||= open.includes(row.id);
      if (row.needsYou) needsYou++;
      else if (row.unread) unread++;
    }
    if (holdsOpen) [end, needsYou, unread] = [place + 1, 0, 0];
  }
  return { shown: items.slice(0, end), hidden: items.length - end, needsYou, unread };
}

export function cutTrees(trees: readonly ThreadTree[], open?: readonly string[], limit = TREES_SHOWN) {
  return cut(trees, limit, rowsOfTree, open);
}

export function cutThreads(threads: readonly ThreadEntry[], open?: readonly string[], limit = THREADS_SHOWN) {
  return cut(threads, limit, (thread) => [thread], open);
}

/** The first few rows of a flat list, and the open one, without those between. */
export function recentAndOpen<Item>(
  items: readonly Item[],
  limit: number,
  isOpen: (item: Item) => boolean,
): Item[] {
  const open = items.find((item, place) => place >= limit && isOpen(item));
  return [...items.slice(0, limit), ...(open ? [open] : [])];
}

/** What is pinned never folds away. */
export function foldedTopics(topics: readonly ThreadEntry[], open: string | undefined): ThreadEntry[] {
  const pinned = topics.filter((topic) => topic.pinned).length;
  return recentAndOpen(topics, Math.max(SHOWN, pinned), ({ id }) => id === open);
}
