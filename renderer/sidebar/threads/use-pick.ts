/** Several threads picked at once, to pin, move or delete them together. */
import { useMemo, useState } from 'react';
import {
  clickSelection,
  type ListSelection,
  NO_SELECTION,
  only,
  pruneSelection,
} from '../../kit/lists/list-selection.ts';
import type { OnScreen } from '../inputs.ts';
import { foldedTopics } from './list-cuts.ts';
import type { ThreadEntry } from './thread-entries.ts';
import type { ThreadLists } from './use-thread-lists.ts';

export type PickKeys = Pick<MouseEvent, 'shiftKey' | 'metaKey' | 'ctrlKey'>;

export interface ThreadPick {
  ids: ReadonlySet<string>;
  pickThread: (id: string, keys: PickKeys) => void;
  clear: () => void;
}

export function usePick(screen: OnScreen, lists: ThreadLists, topicsExpanded: boolean): ThreadPick {
  const { section, topic, conversationId } = screen;
  const view = [section, topic, conversationId].join('/');
  const [held, setHeld] = useState({ view, pick: NO_SELECTION });
  const setPick = (pick: ListSelection) => setHeld({ view, pick });

  const picked = useMemo(() => {
    if (held.view !== view || held.pick.ids.size === 0) return NO_SELECTION;
    return pruneSelection(held.pick, threadIds(lists, topicsExpanded));
  }, [held, view, lists, topicsExpanded]);
  // A pick ends with the view that it was made in, also for whoever comes back to that view.
  if (held.view !== view) setPick(NO_SELECTION);

  function pickThread(id: string, { shiftKey, metaKey, ctrlKey }: PickKeys) {
    const order = threadIds(lists, topicsExpanded);
    const open = [conversationId, lists.shown.openTopic].find((each) => each && order.includes(each));
    const start = picked.ids.size === 0 && open ? only(open) : picked;
    // A tree has no one order that a range could follow.
    const keys = lists.tree ? { shift: false, meta: true } : { shift: shiftKey, meta: metaKey || ctrlKey };
    setPick(clickSelection(start, order, id, keys));
  }

  function clear() {
    if (held.pick.ids.size > 0) setPick(NO_SELECTION);
  }

  return { ids: picked.ids, pickThread, clear };
}

export function isTopic({ kind, main }: ThreadEntry): boolean {
  return kind === 'chat' && !main;
}

/** Held for a to-do that is being handed over: there is no thread yet to do anything with. */
export function isPlaceholder(entry: ThreadEntry): boolean {
  return entry.kind === 'chat' && entry.chat.asking === true;
}

/** Whether a row can be picked: in the tree, topics and conversations; in the flat lists only topics. */
export function isPickable(entry: ThreadEntry, isTree: boolean): boolean {
  return entry.kind === 'agent' ? isTree : isTopic(entry) && !isPlaceholder(entry);
}

function threadIds({ entries, shown, tree }: ThreadLists, topicsExpanded: boolean): string[] {
  const drawn = tree || topicsExpanded ? entries : foldedTopics(entries.filter(isTopic), shown.openTopic);
  return drawn.filter((entry) => isPickable(entry, tree !== undefined)).map(({ id }) => id);
}
