/*
 * Draws the header row of the grid, only for the columns in view, each placed by its pixel offset.
 * A click reports the column and leaves the choice of the next sorting to the parent, which hands
 * it back as `sort`.
 */
import { t } from '../../../kit/translator.ts';
import type { Span } from './measures.ts';
import styles from './sheet-grid.module.css';
import type { Sort } from './sort-rows.ts';

interface GridHeaderProps {
  header: readonly string[];
  columns: Span;
  /**
   * One entry more than there are columns; the last is the full width of the grid.
   */
  starts: readonly number[];
  sort?: Sort;
  onSort: (column: number) => void;
}

const ARIA_SORT = { asc: 'ascending', desc: 'descending' } as const;
const ARROW = { asc: '↑', desc: '↓' } as const;

export function GridHeader({ header, columns, starts, sort, onSort }: GridHeaderProps) {
  const shown = Array.from({ length: columns.end - columns.first }, (_, place) => columns.first + place);
  return (
    <thead className={styles.header} style={{ width: starts.at(-1) }}>
      <tr aria-rowindex={1}>
        <th scope="col" className={styles.gutter} aria-label={t('files.row')} />
        {shown.map((column) => {
          // The next start gives the width: with starts 48, 120, 440, column 1 stands at 120 and
          // is 320 wide.
          const left = starts[column] ?? 0;
          const direction = sort?.column === column ? sort.direction : undefined;
          return (
            <th
              key={column}
              scope="col"
              aria-colindex={column + 1}
              aria-sort={direction ? ARIA_SORT[direction] : 'none'}
              style={{ left, width: (starts[column + 1] ?? left) - left }}
            >
              <button type="button" onClick={() => onSort(column)}>
                <span>{header[column]}</span>
                {direction && <span aria-hidden="true">{ARROW[direction]}</span>}
              </button>
            </th>
          );
        })}
      </tr>
    </thead>
  );
}
