/** Which entries of a long list are drawn, where all its rows are equally high. */

/** Rows beyond each edge, so that a fast scroll doesn't run into empty room. */
const OVERSCAN = 6;

/** In rows of the list: those above its first one count as negative. */
export interface Sight {
  first: number;
  last: number;
  /** Entries side by side. */
  columns: number;
}

/** What is drawn until the list has been measured. */
export const AT_FIRST: Sight = { first: 0, last: 20, columns: 1 };

export interface DrawnPart {
  /** The entries from `start` up to, not including, `end` are drawn. */
  start: number;
  end: number;
  /** The rows of the others, before and after them. */
  rowsBefore: number;
  rowsAfter: number;
}

export function drawnPart({ first, last, columns }: Sight, count: number): DrawnPart {
  const rows = Math.ceil(count / columns);
  const rowsBefore = Math.min(Math.max(0, first - OVERSCAN), rows);
  const drawnTo = Math.min(Math.max(rowsBefore, last + OVERSCAN), rows);
  return {
    start: rowsBefore * columns,
    end: Math.min(drawnTo * columns, count),
    rowsBefore,
    rowsAfter: rows - drawnTo,
  };
}

export function sightOf(list: HTMLElement, pane: HTMLElement, rowHeight: number): Sight {
  const above = pane.getBoundingClientRect().top - list.getBoundingClientRect().top;
  return {
    first: Math.floor(above / rowHeight),
    last: Math.ceil((above + pane.clientHeight) / rowHeight),
    columns: getComputedStyle(list).gridTemplateColumns.split(' ').length,
  };
}
