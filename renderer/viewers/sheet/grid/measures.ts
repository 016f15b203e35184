/** Where everything in the grid stands, in pixels. */
import { within } from '../../../../main/base/values/within.ts';

export const ROW_HEIGHT = 28;
export const GUTTER_WIDTH = 48;
const OVERSCAN = 6;

const [MIN_COLUMN_WIDTH, MAX_COLUMN_WIDTH] = [72, 320];
const SAMPLE_ROWS = 100;
const SAMPLE_CHARACTERS = 60;

type Row = readonly string[];

/** Of every column, after its header and the first rows of the file. */
export function columnWidths(header: Row, rows: readonly Row[]): number[] {
  const sample = rows.slice(0, SAMPLE_ROWS);
  const columns = rows.reduce((most, { length }) => Math.max(most, length), header.length);
  return Array.from({ length: columns }, (_, column) => {
    const units = sample.reduce(
      (most, row) => Math.max(most, wideChars(row[column])),
      wideChars(header[column]) + 3,
    );
    return within(MIN_COLUMN_WIDTH, units * 8 + 20, MAX_COLUMN_WIDTH);
  });
}

/** The letters of East Asia are twice as wide. */
export function wideChars(text = ''): number {
  const shown = text.slice(0, SAMPLE_CHARACTERS);
  let width = 0;
  for (let at = 0; at < shown.length; at++) width += shown.charCodeAt(at) >= 0x2e80 ? 2 : 1;
  return width;
}

/** Where each column begins, and at the end where the last one does. */
export function columnStarts(widths: readonly number[]): number[] {
  const starts = [GUTTER_WIDTH];
  for (const width of widths) starts.push((starts.at(-1) ?? 0) + width);
  return starts;
}

export interface Span {
  first: number;
  /** The first that is not in it. */
  end: number;
}

export function visibleRange(offset: number, height: number, rows: number): Span {
  return {
    first: within(0, Math.floor(offset / ROW_HEIGHT) - OVERSCAN, rows),
    end: within(0, Math.ceil((offset + height) / ROW_HEIGHT) + OVERSCAN, rows),
  };
}

/** A sheet may have thousands of columns too. */
export function visibleColumns(offset: number, width: number, starts: readonly number[]): Span {
  const columns = starts.length - 1;
  const first = starts.findIndex((_, column) => (starts[column + 1] ?? Infinity) > offset);
  const end = starts.findIndex((start) => start >= offset + width);
  return {
    first: within(0, first - 1, columns),
    end: end < 0 ? columns : Math.min(end + 1, columns),
  };
}

/** Where to scroll to so that something is in view, and not under what stays at the start. */
export function revealOffset(
  start: number,
  size: number,
  offset: number,
  visible: number,
  kept: number,
): number {
  if (start < offset + kept) return start - kept;
  return start + size > offset + visible ? start + size - visible : offset;
}
