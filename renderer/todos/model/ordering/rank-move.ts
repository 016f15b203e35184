/**
 * A move in the user's own order, as few new numbers as possible. Rows may share a number: then the newer stands first,
 * so that many moves need no new number at all.
 */
import type { LibraryTodo, TodoPlace } from '../../../../main/library/todos/todo.ts';
import { compareManualOrder, compareSamePlace } from '../../../kit/todos/subtasks.ts';

/** Rows whose numbers stay as they are. */
type Anchors = ReadonlySet<string>;
type Line = readonly LibraryTodo[];

/** The new ranks of a move; none where the rows that must stay leave no room for it. */
export function rankMove(before: Line, after: Line, anchors: Anchors): TodoPlace[] | undefined {
  const first = after.findIndex((row, place) => row.id !== before[place]?.id);
  if (first < 0) return [];
  const last = after.findLastIndex((row, place) => row.id !== before[place]?.id);
  const isFree = (row: LibraryTodo | undefined) => row !== undefined && !isFixed(row, anchors);

  const stretch = after.slice(first, last + 1);
  if (stretch.every(isFree)) {
    const ranks = before.slice(first, last + 1).map(rankOf);
    if (fits(after[first - 1], stretch, ranks, after[last + 1])) return changes(stretch, ranks);
  }

  const near = settleStretch(after, first, last, anchors);
  if (near) return near;
  let [start, end] = [first, last];
  while (isFree(after[start - 1])) start--;
  while (isFree(after[end + 1])) end++;
  return settleStretch(after, start, end, anchors);
}

/** Numbers the rows from `first` to `last` between their neighbours, which stay. */
function settleStretch(line: Line, first: number, last: number, anchors: Anchors) {
  const neighbours = [line[first - 1], line[last + 1]].flatMap((row) => (row ? [row.id] : []));
  const window = line.slice(Math.max(0, first - 1), last + 2);
  return rankAroundDone(window, new Set([...anchors, ...neighbours]));
}

/** What is done keeps its number, too. */
export function rankAroundDone(window: Line, anchors: Anchors): TodoPlace[] | undefined {
  const places: TodoPlace[] = [];
  let before = -1;
  for (let after = 0; after <= window.length; after++) {
    const row = window[after];
    if (row && !isFixed(row, anchors)) continue;
    const ranks = settleBetween(window, before, after);
    if (!ranks) return undefined;
    places.push(...changes(window.slice(before + 1, after), ranks));
    before = after;
  }
  return places;
}

/** Numbers for the rows between two that stay; beyond an end of the window there is nothing to mind. */
export function settleBetween(window: Line, before: number, after: number): number[] | undefined {
  const [lower, upper] = [window[before], window[after]];
  const rows = window.slice(before + 1, after);
  if (rows.length === 0) return !lower || !upper || compareManualOrder(lower, upper) < 0 ? [] : undefined;

  /** How far each row must be above the one before it. */
  const gaps = rows.map((row, place) => gapBetween(place === 0 ? lower : rows[place - 1], row));
  const lastGap = gapBetween(rows.at(-1), upper);
  const lowest: number[] = [];
  for (const gap of gaps) lowest.push((lowest.at(-1) ?? boundOf(lower, Number.NEGATIVE_INFINITY)) + gap);
  const highest: number[] = [];
  let ceiling = boundOf(upper, Number.POSITIVE_INFINITY) - lastGap;
  for (let place = rows.length - 1; place >= 0; place--) {
    highest[place] = ceiling;
    ceiling -= gaps[place] ?? 0;
  }
  if (at(lowest, 0) > at(highest, 0)) return undefined;

  const upwards: number[] = [];
  for (const [place, row] of rows.entries()) {
    const floor =
      place === 0 ? at(lowest, 0) : Math.max(at(lowest, place), at(upwards, place - 1) + at(gaps, place));
    upwards.push(Math.min(at(highest, place), Math.max(floor, rankOf(row))));
  }
  const downwards: number[] = [];
  for (let place = rows.length - 1; place >= 0; place--) {
    const above =
      place === rows.length - 1 ? Number.POSITIVE_INFINITY : at(downwards, place + 1) - at(gaps, place + 1);
    const own = Math.min(at(highest, place), above, rankOf(rows[place]));
    downwards[place] = Math.max(at(lowest, place), own);
  }
  const cost = (ranks: readonly number[]) => changes(rows, ranks).length;
  return cost(downwards) < cost(upwards) ? downwards : upwards;
}

function at(numbers: readonly number[], place: number): number {
  return numbers[place] ?? Number.NaN;
}

/** 0 where the two are in order with the same number. */
function gapBetween(one: LibraryTodo | undefined, other: LibraryTodo | undefined): 0 | 1 {
  return !one || !other || compareSamePlace(one, other) < 0 ? 0 : 1;
}

/** Whether the rows are in order with these numbers, also with their neighbours. */
function fits(
  lower: LibraryTodo | undefined,
  rows: Line,
  ranks: readonly number[],
  upper: LibraryTodo | undefined,
): boolean {
  const line = [lower, ...rows, upper];
  const all = [rankOf(lower), ...ranks, rankOf(upper)];
  return line.every((row, place) => {
    const before = line[place - 1];
    return !before || !row || at(all, place) - at(all, place - 1) >= gapBetween(before, row);
  });
}

function boundOf(anchor: LibraryTodo | undefined, none: number): number {
  return anchor ? rankOf(anchor) : none;
}

function isFixed({ id, state }: LibraryTodo, anchors: Anchors): boolean {
  return state === 'done' || state === 'dismissed' || anchors.has(id);
}

function rankOf(row: LibraryTodo | undefined): number {
  return row?.sortOrder ?? 0;
}

function changes(rows: Line, ranks: readonly number[]): TodoPlace[] {
  return rows.flatMap((row, place) => {
    const sortOrder = ranks[place] ?? rankOf(row);
    return sortOrder === rankOf(row) ? [] : [{ id: row.id, sortOrder }];
  });
}
