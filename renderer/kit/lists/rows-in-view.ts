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

/** Where each row begins, and last where the list ends. A row not measured yet counts as the estimate. */
export function rowTops(
  keys: readonly string[],
  heights: ReadonlyMap<string, number>,
  estimate: number,
): Float64Array {
  const tops = new Float64Array(keys.length + 1);
  let top = 0;
  let place = 0;
  for (const key of keys) {
    top += heights.get(key) ?? estimate;
    tops[++place] = top;
  }
  return tops;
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
