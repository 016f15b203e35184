/**
 * What the user does to the columns. The layout is what is kept; that a narrow window has taken the sidebar's labels
 * or the list away is not. The user may have them back nevertheless: that holds as long as the window is too narrow.
 */
import { within } from '../../../main/base/values/within.ts';
import { type ColumnPrefs, LIST, PANE, SIDEBAR } from '../../../main/shell/windows/window-records.ts';
import {
  type ColumnOptions,
  type ColumnWidths,
  listMax,
  listMin,
  paneMax,
  resolveColumns,
  sidebarMax,
} from '../../kit/columns/column-widths.ts';

export interface ColumnState {
  layout: ColumnPrefs;
  /** The width of the window. */
  window: number;
  keepSidebar: boolean;
  keepList: boolean;
}

export type ColumnChange = (state: ColumnState, options: ColumnOptions) => ColumnState;

/** Dragged narrower than this, the sidebar becomes a rail. */
const COLLAPSE_BELOW = 160;
/** How far the rail must be dragged to become a sidebar. */
const OPEN_DRAG = 120;

export function widthsOf(state: ColumnState, options: ColumnOptions): ColumnWidths {
  const { layout, window, keepSidebar, keepList } = state;
  return resolveColumns(layout, window, { ...options, keepSidebar, keepList });
}

function sidebarAuto(state: ColumnState, options: ColumnOptions): boolean {
  return widthsOf(withLayout({ ...state, keepSidebar: false }, { sidebarCollapsed: false }), options).rail;
}

function listAuto(state: ColumnState, options: ColumnOptions): boolean {
  const shown = withLayout({ ...state, keepList: false }, { listHidden: false });
  return options.list && widthsOf(shown, options).list === 0;
}

/** Forgets what the user had back once the window has room for it. */
export const settle: ColumnChange = (state, options) => {
  const keepSidebar = state.keepSidebar && sidebarAuto(state, options);
  const keepList = state.keepList && listAuto(state, options);
  const isSettled = keepSidebar === state.keepSidebar && keepList === state.keepList;
  return isSettled ? state : { ...state, keepSidebar, keepList };
};

function withLayout(state: ColumnState, change: Partial<ColumnPrefs>): ColumnState {
  return { ...state, layout: { ...state.layout, ...change } };
}

export const toggleSidebar: ColumnChange = (state, options) => {
  if (widthsOf(state, options).rail) return withLabels(state, options);
  if (state.keepSidebar && sidebarAuto(state, options)) return { ...state, keepSidebar: false };
  return withLayout(state, { sidebarCollapsed: true });
};

function withLabels(state: ColumnState, options: ColumnOptions): ColumnState {
  const keepSidebar = state.keepSidebar || sidebarAuto(state, options);
  const shown = { ...state, keepSidebar };
  return state.layout.sidebarCollapsed ? withLayout(shown, { sidebarCollapsed: false }) : shown;
}

export const toggleList: ColumnChange = (state, options) => {
  if (!options.list) return state;
  const gaveWay = listAuto(state, options);
  if (widthsOf(state, options).list === 0) {
    const shown = { ...state, keepList: state.keepList || gaveWay };
    return state.layout.listHidden ? withLayout(shown, { listHidden: false }) : shown;
  }
  return state.keepList && gaveWay ? { ...state, keepList: false } : hideList(state, options);
};

export const hideList: ColumnChange = (state) => withLayout(state, { listHidden: true });

export function foldSection(fold: string): ColumnChange {
  return (state) => {
    const { collapsedSections } = state.layout;
    const others = collapsedSections.filter((other) => other !== fold);
    const isFolded = others.length < collapsedSections.length;
    return withLayout(state, { collapsedSections: isFolded ? others : [...others, fold] });
  };
}

export function dragSidebar(requested: number): ColumnChange {
  return (state, options) => {
    const widths = widthsOf(state, options);
    if (widths.rail && requested < widths.sidebar + OPEN_DRAG) return state;
    if (requested < COLLAPSE_BELOW) return withLayout(state, { sidebarCollapsed: true });
    const sidebar = within(SIDEBAR.min, Math.round(requested), sidebarMax(widths, state.window));
    return withLayout(widths.rail ? withLabels(state, options) : state, { sidebar });
  };
}

/** A key opens the rail, but never makes one. */
export function stepSidebar(by: number): ColumnChange {
  return (state, options) => {
    const { rail, sidebar } = widthsOf(state, options);
    if (rail) return by > 0 ? withLabels(state, options) : state;
    return dragSidebar(Math.max(SIDEBAR.min, sidebar + by))(state, options);
  };
}

export const resetSidebar: ColumnChange = (state, options) =>
  withLayout(withLabels(state, options), { sidebar: SIDEBAR.default });

export function dragList(requested: number): ColumnChange {
  return (state, options) => {
    if (requested < LIST.min) return hideList(state, options);
    const widths = widthsOf(state, options);
    const list = within(listMin(widths, options), Math.round(requested), listMax(widths, options));
    return withLayout(state, { list, listHidden: false });
  };
}

/** A key never hides the list. */
export function stepList(by: number): ColumnChange {
  return (state, options) => {
    const widths = widthsOf(state, options);
    return dragList(Math.max(listMin(widths, options), widths.list + by))(state, options);
  };
}

export const resetList: ColumnChange = (state) => withLayout(state, { list: LIST.default });

export function dragPane(requested: number): ColumnChange {
  return (state, options) => {
    const widths = widthsOf(state, options);
    return withLayout(state, {
      pane: within(PANE.min, Math.round(requested), paneMax(widths, state.window)),
    });
  };
}

export function stepPane(by: number): ColumnChange {
  return (state, options) => dragPane(widthsOf(state, options).pane + by)(state, options);
}

export const resetPane: ColumnChange = (state) => withLayout(state, { pane: null });
