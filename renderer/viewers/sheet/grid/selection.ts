import { within } from '../../../../main/base/values/within.ts';

export interface Cell {
  /** Its place as the rows are shown. */
  row: number;
  column: number;
}

/** All cells between two. */
export interface Selection {
  anchor: Cell;
  focus: Cell;
}

export interface Rect {
  top: number;
  bottom: number;
  left: number;
  right: number;
}

export function selectionRect({ anchor, focus }: Selection): Rect {
  return {
    top: Math.min(anchor.row, focus.row),
    bottom: Math.max(anchor.row, focus.row),
    left: Math.min(anchor.column, focus.column),
    right: Math.max(anchor.column, focus.column),
  };
}

const STEPS: Readonly<Record<string, Cell>> = {
  ArrowUp: { row: -1, column: 0 },
  ArrowDown: { row: 1, column: 0 },
  ArrowLeft: { row: 0, column: -1 },
  ArrowRight: { row: 0, column: 1 },
};

/** The cell that a key leads to; nothing for a key that doesn't move. */
export function moveCell(
  from: Cell | undefined,
  key: string,
  rows: number,
  columns: number,
): Cell | undefined {
  const step = STEPS[key];
  if (!step || rows === 0 || columns === 0) return undefined;
  if (!from) return { row: 0, column: 0 };
  return {
    row: within(0, from.row + step.row, rows - 1),
    column: within(0, from.column + step.column, columns - 1),
  };
}

/** The chosen cells as spreadsheets take them from the clipboard. */
export function selectionToTsv(rows: readonly (readonly string[])[], selection: Selection): string {
  const { top, bottom, left, right } = selectionRect(selection);
  const columns = Array.from({ length: right - left + 1 }, (_, place) => left + place);
  return rows
    .slice(top, bottom + 1)
    .map((row) => columns.map((column) => quoted(row[column] ?? '')).join('\t'))
    .join('\n');
}

function quoted(text: string): string {
  return /[\t\r\n"]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}
