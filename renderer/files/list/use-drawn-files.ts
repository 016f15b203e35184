import { type RefObject, useCallback, useImperativeHandle, useMemo, useState } from 'react';
import { useVirtualRows } from '../../kit/lists/use-virtual-rows.ts';
import { useElementWidth } from '../../kit/right-column/use-element-width.ts';
import type { FileLayout } from './shown-files.ts';
import { ROW_OF_TILES, tileGrid } from './tiles.ts';

const FILE_ROW_ESTIMATE = 48;

/** What whoever moves through the list needs to know of how it is drawn. */
export interface ListControls {
  columns: number;
  reveal: (id: string) => void;
}

export interface ListRefs {
  /** The element with the listbox role. */
  list: RefObject<HTMLDivElement | null>;
  controls: RefObject<ListControls | null>;
}

/** Of a library of any size, only what is in sight is drawn: some rows, or some rows of tiles. */
export function useDrawnFiles(order: readonly string[], layout: FileLayout, { list, controls }: ListRefs) {
  const [element, setElement] = useState<HTMLElement | null>(null);
  const width = useElementWidth(element);
  const grid = useMemo(() => (layout === 'grid' ? tileGrid(width) : undefined), [layout, width]);
  const columns = grid?.columns ?? 1;

  // A row of tiles goes by its first file.
  const keys = useMemo(
    () => (columns === 1 ? order : order.filter((_, place) => place % columns === 0)),
    [order, columns],
  );
  const rows = useVirtualRows({
    keys,
    estimate: grid ? ROW_OF_TILES : FILE_ROW_ESTIMATE,
    scroller: list,
    remember: grid ? 'files:grid' : 'files',
  });

  const { attach: attachRows, reveal: revealRow } = rows;
  const attach = useCallback(
    (scroller: HTMLDivElement | null) => {
      setElement(scroller);
      return attachRows(scroller);
    },
    [attachRows],
  );
  const reveal = useCallback(
    (id: string) => {
      const first = keys[Math.floor(order.indexOf(id) / columns)];
      if (first !== undefined) revealRow(first);
    },
    [keys, order, columns, revealRow],
  );

  useImperativeHandle(controls, () => ({ columns, reveal }), [columns, reveal]);

  return {
    grid,
    columns,
    attach,
    measure: rows.measure,
    /** The files from `start` up to, not including, `end` are drawn. */
    start: rows.start * columns,
    end: rows.end * columns,
    before: rows.before,
    after: rows.after,
  };
}
