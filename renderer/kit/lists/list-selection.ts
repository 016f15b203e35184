/**
 * Which rows of a list are selected, as a value: every rule gives a new one, or the very same when nothing changed.
 * An order is the ids of the rows as they are drawn, in a grid row by row.
 */
export interface ListSelection {
  /** In the order in which they were selected. */
  readonly ids: ReadonlySet<string>;
  /** Where a range begins. */
  readonly anchor?: string;
  /** The row that is shown, and that the keys move from. */
  readonly focus?: string;
}

export const NO_SELECTION: ListSelection = { ids: new Set() };

export function only(id: string): ListSelection {
  return { ids: new Set([id]), anchor: id, focus: id };
}

/** The rows from one to the other, whichever comes first. Without a known start it's the other row alone. */
export function range(order: readonly string[], from: string | undefined, to: string): Set<string> {
  const end = order.indexOf(to);
  if (end < 0) return new Set();
  const start = from === undefined ? -1 : order.indexOf(from);
  if (start < 0) return new Set([to]);
  return new Set(order.slice(Math.min(start, end), Math.max(start, end) + 1));
}

export interface Modifiers {
  shift: boolean;
  /** Adds or takes away one row: the command key, or Ctrl. */
  meta: boolean;
}

export function clickSelection(
  selection: ListSelection,
  order: readonly string[],
  id: string,
  { shift, meta }: Modifiers,
): ListSelection {
  const { ids, anchor, focus } = selection;
  if (shift) return { ids: range(order, anchor ?? focus, id), anchor: anchor ?? id, focus: id };
  if (!meta) return only(id);
  if (!ids.has(id)) return { ids: new Set([...ids, id]), anchor: id, focus: id };
  const rest = new Set([...ids].filter((each) => each !== id));
  return { ids: rest, anchor: id, focus: focus === id ? newest(rest) : focus };
}

export type Step = number | 'first' | 'last';

export function moveSelection(
  selection: ListSelection,
  order: readonly string[],
  step: Step,
  shift = false,
): ListSelection {
  const { anchor, focus } = selection;
  const target = order[placeAfter(order, focus, step)];
  if (target === undefined) return selection;
  if (!shift) return only(target);
  const start = anchor ?? focus ?? target;
  return { ids: range(order, start, target), anchor: start, focus: target };
}

function placeAfter(order: readonly string[], focus: string | undefined, step: Step): number {
  const last = order.length - 1;
  if (step === 'first') return 0;
  if (step === 'last') return last;
  const place = focus === undefined ? -1 : order.indexOf(focus);
  if (place < 0) return step > 0 ? 0 : last;
  return Math.min(last, Math.max(0, place + step));
}

export function selectAll(order: readonly string[], focus = order[0]): ListSelection {
  return { ids: new Set(order), anchor: order[0], focus };
}

/** To look for a few is faster than to ask for each of thousands whether it's one of them. */
const FEW = 5;

function listedOf(ids: ReadonlySet<string>, order: readonly string[]): Set<string> {
  if (ids.size <= FEW) return new Set([...ids].filter((id) => order.includes(id)));
  return new Set(order.filter((id) => ids.has(id)));
}

/** The selection without the rows that left the list. */
export function pruneSelection(selection: ListSelection, order: readonly string[]): ListSelection {
  const { ids, anchor, focus } = selection;
  const listed = listedOf(ids, order);
  if (listed.size === ids.size) return selection;
  const left = new Set([...ids].filter((id) => listed.has(id)));
  return {
    ids: left,
    anchor: anchor !== undefined && order.includes(anchor) ? anchor : undefined,
    focus: focus !== undefined && order.includes(focus) ? focus : newest(left),
  };
}

function newest(ids: ReadonlySet<string>): string | undefined {
  return [...ids].at(-1);
}

/** In the list's own coordinates. */
export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** Boxes that only touch don't overlap. */
export function idsInBox(box: Box, items: readonly { id: string; box: Box }[]): string[] {
  return items
    .filter(
      ({ box: { left, top, right, bottom } }) =>
        left < box.right && right > box.left && top < box.bottom && bottom > box.top,
    )
    .map(({ id }) => id);
}
