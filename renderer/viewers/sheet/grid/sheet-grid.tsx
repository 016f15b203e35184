/*
 * Draws a sheet as a grid in which only the rows and columns near the scrolled part exist as
 * elements. Sorting yields `shown`, and every row number here, in the selection too, is a place in
 * `shown` and not in the file. Clicks and arrow keys change the selection, which is then
 * highlighted and copied from the same `shown`.
 */
import { type ClipboardEvent, type KeyboardEvent, type MouseEvent, useMemo, useRef, useState } from 'react';
import { t } from '../../../kit/translator.ts';
import type { Sheet } from '../reading/sheet.ts';
import { GridHeader } from './grid-header.tsx';
import { GridRow } from './grid-row.tsx';
import {
  columnStarts,
  columnWidths,
  GUTTER_WIDTH,
  ROW_HEIGHT,
  revealOffset,
  visibleColumns,
  visibleRange,
} from './measures.ts';
import { type Cell, moveCell, type Selection, selectionRect, selectionToTsv } from './selection.ts';
import styles from './sheet-grid.module.css';
import { nextSort, type Sort, sortRows } from './sort-rows.ts';
import { useScrolledPart } from './use-scrolled-part.ts';

/** A sheet to look through: sorted by a click on a column, and copied from as a spreadsheet is. */
export function SheetGrid({ sheet: { header, rows } }: { sheet: Sheet }) {
  const grid = useRef<HTMLTableElement>(null);
  const [sort, setSort] = useState<Sort>();
  const [selection, setSelection] = useState<Selection>();
  const shown = useMemo(() => (sort ? sortRows(rows, sort) : rows), [rows, sort]);
  // Measured from the rows in file order, so columns keep their widths when the sorting changes.
  const starts = useMemo(() => columnStarts(columnWidths(header, rows)), [header, rows]);
  const part = useScrolledPart(grid);
  // Scrolled to 280 with a height of 560, rows 10 to 29 are in view, and six more on either side
  // make it 4 up to, not including, 36.
  const { first, end } = visibleRange(part.top, part.height, shown.length);
  const columns = visibleColumns(part.left, part.width, starts);
  const columnCount = starts.length - 1;
  const width = starts.at(-1);
  // Keeping the same object between renders lets the memoized rows skip rendering while the grid
  // scrolls.
  const rect = useMemo(() => selection && selectionRect(selection), [selection]);

  // Extending keeps the old anchor and moves only the focus; with nothing selected yet, the cell
  // becomes both.
  function select(focus: Cell, extend: boolean) {
    setSelection({ anchor: (extend && selection?.anchor) || focus, focus });
  }

  function press(event: KeyboardEvent<HTMLElement>) {
    // Keys pressed on a header button bubble up to here and must stay with the button.
    if (event.target !== event.currentTarget) return;
    if (selection && event.key.toLowerCase() === 'c' && (event.metaKey || event.ctrlKey)) {
      event.preventDefault();
      navigator.clipboard.writeText(selectionToTsv(shown, selection)).catch(() => {});
      return;
    }
    const cell = moveCell(selection?.focus, event.key, shown.length, columnCount);
    if (!cell) return;
    event.preventDefault();
    select(cell, event.shiftKey);
    reveal(cell);
  }

  // Row 0 starts one row height down, beneath the header. In a height of 300 scrolled to 0, row 20
  // covers 588 to 616, so the grid scrolls to 316.
  function reveal({ row, column }: Cell) {
    const start = starts[column] ?? 0;
    const size = (starts[column + 1] ?? start) - start;
    grid.current?.scrollTo({
      top: revealOffset((row + 1) * ROW_HEIGHT, ROW_HEIGHT, part.top, part.height, ROW_HEIGHT),
      left: revealOffset(start, size, part.left, part.width, GUTTER_WIDTH),
    });
  }

  // Reads the place back from the ARIA indices, which count from 1 and include the header row:
  // aria-rowindex 7 is row 5. Header and row number cells are th, so clicks there select nothing.
  function click(event: MouseEvent) {
    const cell = event.target instanceof Element ? event.target.closest('td') : null;
    const place = (attribute: string) => Number(cell?.getAttribute(attribute)) - 1;
    const row = Number(cell?.parentElement?.getAttribute('aria-rowindex')) - 2;
    if (cell) select({ row, column: place('aria-colindex') }, event.shiftKey);
  }

  function copy(event: ClipboardEvent) {
    if (!selection) return;
    event.preventDefault();
    event.clipboardData.setData('text/plain', selectionToTsv(shown, selection));
  }

  // The selection has to go, since its places would hold other rows after sorting.
  function sortBy(column: number) {
    setSort(nextSort(sort, column));
    setSelection(undefined);
  }

  return (
    <table
      ref={grid}
      className={styles.grid}
      // biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: its cells are selected by pointer and keys
      role="grid"
      aria-label={t('files.spreadsheet')}
      aria-rowcount={shown.length + 1}
      aria-colcount={columnCount}
      tabIndex={0}
      onKeyDown={press}
      onClick={click}
      onCopy={copy}
    >
      <GridHeader header={header} columns={columns} starts={starts} sort={sort} onSort={sortBy} />
      <tbody className={styles.body} style={{ width, height: shown.length * ROW_HEIGHT }}>
        {shown.slice(first, end).map((texts, place) => {
          // The slice counts from 0 again, so `first` is added to get the place that positions the
          // row and matches the selection.
          const row = first + place;
          const isSelected = rect && row >= rect.top && row <= rect.bottom;
          return (
            <GridRow
              key={row}
              row={row}
              texts={texts}
              firstColumn={columns.first}
              endColumn={columns.end}
              starts={starts}
              selected={isSelected ? rect : undefined}
              focus={selection?.focus.row === row ? selection.focus.column : undefined}
            />
          );
        })}
      </tbody>
    </table>
  );
}
