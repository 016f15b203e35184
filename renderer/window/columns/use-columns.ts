/**
 * The columns of this window. They follow the pointer at once, and are kept when it lets go: a drag is one write,
 * however long it takes.
 */
import { useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import {
  type ColumnPrefs,
  DEFAULT_COLUMNS,
  PANE,
  SIDEBAR,
} from '../../../main/shell/windows/window-records.ts';
import { useApi } from '../../kit/api.tsx';
import type { ColumnDivider } from '../../kit/columns/column-handle.tsx';
import {
  type ColumnOptions,
  type ColumnWidths,
  listMax,
  listMin,
  paneMax,
  sidebarMax,
} from '../../kit/columns/column-widths.ts';
import { createStore, useStore } from '../../kit/data/store.ts';
import {
  type ColumnChange,
  type ColumnState,
  dragList,
  dragPane,
  dragSidebar,
  foldSection as fold,
  hideList,
  resetList,
  resetPane,
  resetSidebar,
  settle,
  stepList,
  stepPane,
  stepSidebar,
  toggleList,
  toggleSidebar,
  widthsOf,
} from './column-state.ts';

export interface Columns {
  columns: ColumnWidths;
  /** The section has a list, and none is drawn. */
  listHidden: boolean;
  /** It isn't the user who hid it. */
  listGaveWay: boolean;
  /** What is folded shut in the sidebar. */
  folded: readonly string[];
  foldSection: (fold: string) => void;
  toggleSidebar: () => void;
  toggleList: () => void;
  sidebar: ColumnDivider;
  pane: ColumnDivider;
  list: ColumnDivider;
}

/** The window's columns; nothing until it is known how the user left them. */
export function useColumns(options: ColumnOptions): Columns | undefined {
  const { layout: kept } = useApi();
  const [store] = useState(() => createStore<ColumnState | undefined>(undefined));
  const current = useRef(options);
  useLayoutEffect(() => {
    current.current = options;
    const state = store.get();
    const settled = state && settle(state, options);
    if (settled !== state) store.set(settled);
  });

  const operations = useMemo(() => {
    const save = (layout: ColumnPrefs) => void kept.set(layout).catch(() => {});
    return createOperations({ store, options: () => current.current, save });
  }, [kept, store]);

  useEffect(() => {
    let isWanted = true;
    const begin = (layout: ColumnPrefs) => {
      if (isWanted) store.set({ layout, window: innerWidth, keepSidebar: false, keepList: false });
    };
    kept.get().then(begin, () => begin(DEFAULT_COLUMNS));
    const resize = () => operations.resize(innerWidth);
    window.addEventListener('resize', resize);
    return () => {
      isWanted = false;
      window.removeEventListener('resize', resize);
    };
  }, [kept, store, operations]);

  const held = useStore(store);
  if (!held) return undefined;
  const state = settle(held, options);
  const columns = widthsOf(state, options);
  const { layout, window: width } = state;
  const { rail, sidebar, pane, list } = columns;
  const listHidden = options.list && list === 0;
  const { foldSection, toggleSidebar, toggleList, dividers } = operations;
  return {
    columns,
    listHidden,
    listGaveWay: listHidden && !layout.listHidden,
    folded: layout.collapsedSections,
    foldSection,
    toggleSidebar,
    toggleList,
    sidebar: {
      ...dividers.sidebar,
      value: sidebar,
      min: rail ? sidebar : SIDEBAR.min,
      max: sidebarMax(columns, width),
    },
    pane: { ...dividers.pane, value: pane, min: PANE.min, max: paneMax(columns, width) },
    list: {
      ...dividers.list,
      value: list,
      min: listMin(columns, options),
      max: listMax(columns, options),
    },
  };
}

interface OperationDeps {
  store: { get: () => ColumnState | undefined; set: (state: ColumnState) => void };
  options: () => ColumnOptions;
  save: (layout: ColumnPrefs) => void;
}

/** They work on the newest state, not on the last drawing: two moves of the pointer may come between two drawings. */
function createOperations({ store, options, save }: OperationDeps) {
  function change(how: ColumnChange) {
    const state = store.get();
    if (state) store.set(settle(how(state, options()), options()));
  }

  function changeForGood(how: ColumnChange) {
    const before = store.get()?.layout;
    change(how);
    const layout = store.get()?.layout;
    if (layout && layout !== before) save(layout);
  }

  function commit() {
    const layout = store.get()?.layout;
    if (layout) save(layout);
  }

  const divider = (
    drag: (width: number) => ColumnChange,
    step: (by: number) => ColumnChange,
    reset: ColumnChange,
  ) => ({
    drag: (width: number) => change(drag(width)),
    step: (by: number) => changeForGood(step(by)),
    reset: () => changeForGood(reset),
    commit,
  });

  return {
    resize: (window: number) => change((state) => ({ ...state, window })),
    toggleSidebar: () => changeForGood(toggleSidebar),
    toggleList: () => changeForGood(toggleList),
    foldSection: (section: string) => changeForGood(fold(section)),
    dividers: {
      sidebar: divider(dragSidebar, stepSidebar, resetSidebar),
      pane: divider(dragPane, stepPane, resetPane),
      list: { ...divider(dragList, stepList, resetList), collapse: () => changeForGood(hideList) },
    },
  };
}
