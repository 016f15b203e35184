import { memo } from 'react';
import { ROW_HEIGHT } from './measures.ts';
import type { Rect } from './selection.ts';
import styles from './sheet-grid.module.css';

/** What a cell has room for. A text may be a thousand times as long, and is copied whole. */
const SHOWN_CHARACTERS = 120;

interface GridRowProps {
  /** Its place as the rows are shown, from 0. */
  row: number;
  texts: readonly string[];
  firstColumn: number;
  endColumn: number;
  starts: readonly number[];
  /** The selection, where it covers the row. */
  selected?: Rect;
  /** The column of the cell that the keys move from, where it is in the row. */
  focus?: number;
}

export const GridRow = memo(function GridRow(props: GridRowProps) {
  const { row, texts, firstColumn, endColumn, starts, selected, focus } = props;
  const cells = [];
  for (let column = firstColumn; column < endColumn; column++) {
    const left = starts[column] ?? 0;
    const isSelected = selected !== undefined && column >= selected.left && column <= selected.right;
    cells.push(
      // biome-ignore lint/a11y/useAriaPropsSupportedByRole: a cell of a grid can be selected
      <td
        key={column}
        aria-colindex={column + 1}
        aria-selected={isSelected}
        data-focus={column === focus || undefined}
        style={{ left, width: (starts[column + 1] ?? left) - left }}
      >
        {texts[column]?.slice(0, SHOWN_CHARACTERS)}
      </td>,
    );
  }
  return (
    <tr className={styles.row} aria-rowindex={row + 2} style={{ top: row * ROW_HEIGHT }}>
      <th scope="row" className={styles.gutter}>
        {row + 1}
      </th>
      {cells}
    </tr>
  );
});
