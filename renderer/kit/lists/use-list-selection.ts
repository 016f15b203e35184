/**
 * How rows are chosen in every list: by clicks and keys, several at once, and by the arrows from anywhere in the
 * window. The list's element bears the listbox role and `onKeyDown`, and each row the option role and its id in
 * `data-row-id`.
 */
import {
  createContext,
  type KeyboardEvent as ListKeyEvent,
  useContext,
  useEffect,
  useEffectEvent,
  useId,
  useMemo,
  useRef,
  useState,
} from 'react';
import { arrowMeantElsewhere, meantElsewhere } from './list-keys.ts';
import {
  clickSelection,
  type ListSelection,
  moveSelection,
  only,
  pruneSelection,
  type Step,
  selectAll,
} from './list-selection.ts';
import { findRow, focusAndScroll, focusClicked, tellActive } from './row-focus.ts';
import { useArrowsAnywhere } from './use-arrows-anywhere.ts';
import { useStoredSelection } from './use-stored-selection.ts';

/** Whether the window shows no list just now. The arrows still change what the page shows. */
export const ListHiddenContext = createContext(false);

interface ListSelectionOptions {
  /** The ids of the rows as they are drawn. */
  order: readonly string[];
  /** The row that the page is at. */
  selectedId?: string;
  /** The page is to go to another row. */
  onSelect: (id: string) => void;
  onDelete?: (ids: string[]) => void;
  /** How many columns a grid has just now. */
  columns?: () => number;
  /** Makes a row drawn: that of `useVirtualRows`. */
  reveal?: (id: string) => void;
  listRef?: { readonly current: HTMLElement | null };
  /** Several rows may be selected. */
  multi?: boolean;
  /** Without any choice the first row is shown. */
  defaultFirst?: boolean;
  /** The keys are somebody else's for a while. */
  disabled?: boolean;
  /** Whether a row may be selected together with others. One that may not is always shown alone. */
  batchable?: (id: string) => boolean;
}

const everyRow = () => true;
const oneColumn = () => 1;

type HeldKeys = Pick<MouseEvent, 'metaKey' | 'ctrlKey' | 'shiftKey'>;

export function useListSelection(options: ListSelectionOptions) {
  const { order, selectedId, onSelect, onDelete, reveal, listRef } = options;
  const { columns = oneColumn, batchable = everyRow } = options;
  const { multi = true, defaultFirst = true, disabled = false } = options;
  const listHidden = useContext(ListHiddenContext);
  const [selecting, setSelecting] = useState(false);
  const [stored, setStored] = useStoredSelection(order, selectedId, selecting);

  const selection = useMemo(() => withBatchable(stored, batchable), [stored, batchable]);
  const first = useFirstRow(order);
  const focusId = selection.focus ?? selectedId ?? (defaultFirst ? first : undefined);
  const alone = focusId !== undefined && batchable(focusId) ? focusId : undefined;
  const selected = useMemo(() => {
    if (selecting || selection.ids.size > 0) return selection.ids;
    return new Set(alone === undefined ? [] : [alone]);
  }, [selecting, selection, alone]);
  const ids = useMemo(() => inOrder(order, selected), [order, selected]);
  const several = multi && selected.size > 1;

  const besideGap = useGap(order, ids[0] ?? focusId);
  const keepFocus = usePendingFocus(listRef, focusId, listHidden);

  function apply(next: ListSelection) {
    setStored(next);
    const { focus } = next;
    if (focus !== undefined && focus !== selectedId && batchable(focus)) onSelect(focus);
  }

  /** Answers whether there is any row to move to. */
  function move(step: Step, extend = false): boolean {
    const beside = selection.focus === undefined && typeof step === 'number' ? besideGap(step) : undefined;
    const next = beside === undefined ? moveSelection(selection, order, step, extend) : only(beside);
    if (order.length === 0 || next.focus === undefined) return false;
    apply(next);
    reveal?.(next.focus);
    if (!listHidden) keepFocus(next.focus);
    return true;
  }

  function clear() {
    setSelecting(false);
    if (focusId !== undefined) apply(only(focusId));
  }

  function click({ metaKey, ctrlKey, shiftKey }: HeldKeys, id: string) {
    if (listRef?.current) focusClicked(listRef.current, id);
    const shift = multi && shiftKey;
    const toggles = multi && (metaKey || ctrlKey || selecting);
    if (multi && batchable(id)) {
      const meta = metaKey || ctrlKey || (selecting && !shift);
      apply(clickSelection(selection, order, id, { shift, meta }));
    } else if (!shift && !toggles) apply(only(id));
  }

  /** What a context menu is for: all that is selected, or the row alone that was not. */
  function contextOf(id: string): string[] {
    if (selected.has(id)) return ids;
    apply(only(id));
    return [id];
  }

  /** Answers whether the key did something. */
  function press(event: ListKeyEvent): boolean {
    const { key, metaKey, ctrlKey, altKey, shiftKey, target, currentTarget } = event;
    const commanded = metaKey || ctrlKey;
    const step = commanded || altKey ? undefined : stepOf(key, columns());
    if (step !== undefined) return move(step, shiftKey && multi);

    const fromRow =
      target === currentTarget || (target instanceof Element && target.matches('[data-row-id]'));
    const collapses = key === 'Enter' && !commanded && !altKey && !shiftKey && fromRow;
    if ((collapses && several) || (key === 'Escape' && multi && (selecting || several))) {
      clear();
      return true;
    }
    if (commanded && key.toLowerCase() === 'a' && multi) {
      if (focusId === undefined || batchable(focusId)) apply(selectAll(order.filter(batchable), focusId));
      return true;
    }
    if ((key === 'Backspace' || key === 'Delete') && onDelete && ids.length > 0) {
      onDelete(ids);
      return true;
    }
    return false;
  }

  function onKeyDown(event: ListKeyEvent) {
    if (disabled || event.nativeEvent.isComposing) return;
    if (meantElsewhere(event.target, event.currentTarget)) return;
    if (press(event)) event.preventDefault();
  }

  useArrowsAnywhere(!disabled, (event) => {
    if (arrowMeantElsewhere(event.target, listRef?.current ?? null)) return false;
    const direction = event.key === 'ArrowDown' ? 1 : -1;
    return move(direction * (listHidden ? 1 : columns()));
  });

  return {
    selected,
    /** Of the selected rows, in the list's order. */
    ids,
    many: several,
    /** Also a single row counts while rows are being picked. */
    multi: several || (multi && selecting && selected.size > 0),
    /** The row whose detail the page shows. */
    focusId,
    selecting,
    startSelecting() {
      if (!multi) return;
      setSelecting(true);
      apply({ ids: new Set(), focus: focusId });
    },
    click,
    clear,
    pick(picked: readonly string[]) {
      const ids = new Set(picked);
      if (ids.size > 0) apply(pruneSelection({ ids, anchor: picked[0], focus: picked.at(-1) }, order));
    },
    onKeyDown,
    contextOf,
  };
}

/**
 * The row that is shown without any choice: the first, until somebody uses the window. From then on it stays, wherever it
 * moves and whatever comes in above it, or the next word or date would go to another.
 */
function useFirstRow(order: readonly string[]): string | undefined {
  /** It is shown already when it is held: nothing has to be drawn for that. */
  const held = useRef<string>(undefined);
  const first = held.current !== undefined && order.includes(held.current) ? held.current : order[0];
  const hold = useEffectEvent(() => {
    held.current = first;
  });
  useEffect(() => {
    const events = ['focusin', 'keydown'] as const;
    for (const event of events) window.addEventListener(event, hold, true);
    return () => {
      for (const event of events) window.removeEventListener(event, hold, true);
    };
  }, []);
  return first;
}

/**
 * Whoever deletes or finishes one row after another goes on with the next, and isn't thrown back to the first: answers
 * to which row a step leads from the gap that the chosen rows left. Any other change above them closes the gap.
 */
function useGap(order: readonly string[], chosen: string | undefined): (step: number) => string | undefined {
  const last = useRef<{ id: string; place: number; before: string | undefined }>(undefined);
  useEffect(() => {
    const place = chosen === undefined ? -1 : order.indexOf(chosen);
    if (chosen !== undefined && place >= 0) last.current = { id: chosen, place, before: order[place - 1] };
  }, [order, chosen]);

  return (step) => {
    if (!last.current || order.includes(last.current.id)) return undefined;
    const { place, before } = last.current;
    if (order[place - 1] !== before) return undefined;
    // The next row has moved up into the gap.
    const target = step === 1 ? place : place + step;
    return order[Math.max(0, Math.min(order.length - 1, target))];
  };
}

function withBatchable(selection: ListSelection, batchable: (id: string) => boolean): ListSelection {
  const { ids, focus } = selection;
  if (batchable === everyRow) return selection;
  if (focus !== undefined && !batchable(focus)) return { ...selection, ids: new Set() };
  const together = [...ids].filter(batchable);
  return together.length === ids.size ? selection : { ...selection, ids: new Set(together) };
}

function inOrder(order: readonly string[], ids: ReadonlySet<string>): string[] {
  if (ids.size < 2) return [...ids].filter((id) => order.includes(id));
  return ids.size === order.length ? [...order] : order.filter((id) => ids.has(id));
}

/** Left and right move only where there is a row beside. */
function stepOf(key: string, columns: number): Step | undefined {
  switch (key) {
    case 'ArrowDown':
      return columns;
    case 'ArrowUp':
      return -columns;
    case 'ArrowRight':
      return columns > 1 ? 1 : undefined;
    case 'ArrowLeft':
      return columns > 1 ? -1 : undefined;
    case 'Home':
      return 'first';
    case 'End':
      return 'last';
  }
}

/** A long list draws the row that the keys reached a moment later: the focus waits for it. */
function usePendingFocus(
  listRef: ListSelectionOptions['listRef'],
  focusId: string | undefined,
  listHidden: boolean,
): (id: string) => void {
  const pending = useRef<string>(undefined);
  const listId = useId();

  useEffect(() => {
    const list = listRef?.current;
    if (list) tellActive(list, focusId, listId);
    const id = pending.current;
    if (!list || id === undefined || id !== focusId || !findRow(list, id)) return;
    pending.current = undefined;
    focusAndScroll(list, id, !listHidden && list.contains(document.activeElement));
  });

  return (id) => {
    const list = listRef?.current;
    if (!list) return;
    pending.current = findRow(list, id) ? undefined : id;
    focusAndScroll(list, id, true);
  };
}
