/** Which rows of a long list are drawn, and how much room the others take. */

/** Rows drawn beyond each edge, so that a fast scroll doesn't run into empty room. */
export const OVERSCAN = 8;

/** Pixels. */
export interface View {
  top: number;
  height: number;
}

export interface DrawnRows {
  /** The rows from `start` up to, not including, `end` are drawn. */
  start: number;
  end: number;
  /** The room of the rows before and after them, in pixels. */
  before: number;
  after: number;
}

/** What was worked out last time. */
export interface KnownTops {
  keys: readonly string[];
  tops: Float64Array;
  /** The rows that have got another height since. */
  measured?: readonly string[];
}

/** Where each row begins, and last where the list ends. A row not measured yet counts as the estimate. */
export function rowTops(
  keys: readonly string[],
  heights: ReadonlyMap<string, number>,
  estimate: number,
  before?: KnownTops,
): Float64Array {
  const tops = new Float64Array(keys.length + 1);
  const { head, tail } = before ? sameEnds(before.keys, keys) : { head: 0, tail: 0 };
  if (before) tops.set(before.tops.subarray(0, head + 1));
  let top = topOf(tops, head);
  const changed = keys.length - tail;
  for (let place = head; place < changed; place++) {
    top += heights.get(keys[place] ?? '') ?? estimate;
    tops[place + 1] = top;
  }
  if (!before) return tops;
  const later = before.keys.length - keys.length;
  const moved = top - topOf(before.tops, changed + later);
  for (let place = changed + 1; place < tops.length; place++)
    tops[place] = topOf(before.tops, place + later) + moved;
  if (before.measured) moveBelow(tops, keys, heights, before.measured);
  return tops;
}

/** Moves the tops below rows that have got other heights. */
function moveBelow(
  tops: Float64Array,
  keys: readonly string[],
  heights: ReadonlyMap<string, number>,
  measured: readonly string[],
): void {
  const grown = new Map<number, number>();
  for (const key of measured) {
    const place = keys.indexOf(key);
    const height = heights.get(key);
    if (place >= 0 && height !== undefined)
      grown.set(place, height - (topOf(tops, place + 1) - topOf(tops, place)));
  }
  let by = 0;
  for (let place = Math.min(...grown.keys()); place < keys.length; place++) {
    by += grown.get(place) ?? 0;
    tops[place + 1] = topOf(tops, place + 1) + by;
  }
}

/** How many rows at either end are the same ones. Most changes are to a row or two among thousands. */
function sameEnds(before: readonly string[], keys: readonly string[]): { head: number; tail: number } {
  const most = Math.min(before.length, keys.length);
  if (before === keys) return { head: most, tail: 0 };
  let head = 0;
  while (head < most && before[head] === keys[head]) head++;
  let tail = 0;
  while (tail < most - head && before[before.length - 1 - tail] === keys[keys.length - 1 - tail]) tail++;
  return { head, tail };
}

/** The first row that ends below the offset, or the number of rows when none does. */
export function firstEndingAfter(tops: Float64Array, offset: number): number {
  let low = 0;
  let high = tops.length - 1;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (topOf(tops, middle + 1) > offset) high = middle;
    else low = middle + 1;
  }
  return low;
}

/** `kept` is the place of a row that must stay drawn, with all that lies between it and the view. */
export function rowsInView(tops: Float64Array, { top, height }: View, kept = -1): DrawnRows {
  const count = tops.length - 1;
  const first = Math.max(0, firstEndingAfter(tops, top) - OVERSCAN);
  const last = Math.min(count, firstEndingAfter(tops, top + height) + 1 + OVERSCAN);
  const start = kept < 0 ? first : Math.min(kept, first);
  const end = kept < 0 ? last : Math.max(kept + 1, last);
  return { start, end, before: topOf(tops, start), after: topOf(tops, count) - topOf(tops, end) };
}

export function topOf(tops: Float64Array, place: number): number {
  return tops[place] ?? 0;
}

/** Whether somebody who scrolled from one view to the other still sees the same rows. */
export function drawsTheSame(
  { tops, kept }: { tops: Float64Array; kept: number },
  last: View,
  next: View,
): boolean {
  const [before, after] = [last, next].map((view) => rowsInView(tops, view, kept));
  return before?.start === after?.start && before?.end === after?.end;
}
