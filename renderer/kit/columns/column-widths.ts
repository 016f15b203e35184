/**
 * How wide each column is drawn, from what the user chose and the room there is: the sidebar or its rail of icons,
 * the list, the page, and the pane beside it. In a narrow window the columns give way without a word of the user's
 * choice being lost.
 */
import { within } from '../../../main/base/values/within.ts';
import { type ColumnPrefs, LIST, PANE, SIDEBAR } from '../../../main/shell/windows/window-records.ts';
import { type TitleBand, TOOLBAR_INSET, toolbarInset } from './window-controls.ts';

export interface ColumnOptions extends TitleBand {
  /** A pane of its own stands beside the page. */
  pane: boolean;
  list: boolean;
  /** The conversations show beside the rail, where there is room. */
  threads: boolean;
  /** The user wants these although the window is too narrow for them. */
  keepSidebar?: boolean;
  keepList?: boolean;
}

export interface ColumnWidths {
  sidebar: number;
  rail: boolean;
  /** 0 when none is drawn, as the pane. */
  list: number;
  pane: number;
  /** Between the sidebar and the pane: the list is part of it. */
  main: number;
  /** The least that must be left there. */
  middle: number;
}

export const RAIL = { width: 52, threads: 248 };
const DETAIL_MIN = 360;
const MAIN_MIN = 480;
const AUTO_COLLAPSE_BELOW = 900;
const PANE_DEFAULT_MAX = 720;

/** The list is at least so wide that its toolbar has room beside the window's buttons. */
function listFloor(sidebar: number, band: TitleBand): number {
  return LIST.min + toolbarInset(sidebar, band) - TOOLBAR_INSET;
}

function railWidth(threads: boolean, room: number): number {
  const withThreads = RAIL.width + RAIL.threads;
  return threads && room >= withThreads ? withThreads : RAIL.width;
}

/** Half of what is left, until the user has dragged it. */
function paneDefault(window: number, left: number): number {
  return within(PANE.min, Math.round((window - left) / 2), PANE_DEFAULT_MAX);
}

export function resolveColumns(layout: ColumnPrefs, window: number, options: ColumnOptions): ColumnWidths {
  return options.pane ? besidePane(layout, window, options) : withoutPane(layout, window, options);
}

function withoutPane(layout: ColumnPrefs, window: number, options: ColumnOptions): ColumnWidths {
  const rail = layout.sidebarCollapsed || (window < AUTO_COLLAPSE_BELOW && !options.keepSidebar);
  const sidebar = rail ? railWidth(options.threads, window - MAIN_MIN) : labelsWidth(layout);
  const main = window - sidebar;
  const widths = { sidebar, rail, list: 0, pane: 0, main, middle: MAIN_MIN };
  if (!options.list || layout.listHidden) return widths;
  return { ...widths, list: within(listFloor(sidebar, options), layout.list, listMax(widths, options)) };
}

function besidePane(layout: ColumnPrefs, window: number, options: ColumnOptions): ColumnWidths {
  const content = options.list ? DETAIL_MIN : MAIN_MIN;
  const labels = labelsWidth(layout);
  const floor = (sidebar: number) => listFloor(sidebar, options);

  const beside = layout.sidebarCollapsed ? RAIL.width : labels;
  const hasListRoom = window >= beside + floor(beside) + PANE.min + content;
  const hasList = options.list && !layout.listHidden && (options.keepList || hasListRoom);

  const leastOfOthers = (hasList ? floor(SIDEBAR.min) : 0) + PANE.min + content;
  const rail = layout.sidebarCollapsed || (!options.keepSidebar && window < SIDEBAR.min + leastOfOthers);

  const wanted = rail ? RAIL.width : labels;
  const wantedList = hasList ? within(floor(wanted), layout.list, LIST.max) : 0;
  const sidebarWidth = rail ? railWidth(options.threads, window - wantedList - PANE.min - content) : labels;
  const wantedPane = within(
    PANE.min,
    layout.pane ?? paneDefault(window, sidebarWidth + wantedList),
    PANE.max,
  );

  // What is too much comes from the pane first, then from the list, and last from the sidebar.
  let over = sidebarWidth + wantedList + wantedPane + content - window;
  const give = (width: number, least: number) => {
    const given = within(0, over, Math.max(0, width - least));
    over -= given;
    return width - given;
  };
  const pane = give(wantedPane, PANE.min);
  const list = give(wantedList, hasList ? floor(sidebarWidth) : 0);
  const sidebar = rail ? sidebarWidth : give(sidebarWidth, SIDEBAR.min);
  return { sidebar, rail, list, pane, main: window - sidebar - pane, middle: list + content };
}

function labelsWidth({ sidebar }: ColumnPrefs): number {
  return within(SIDEBAR.min, sidebar, SIDEBAR.max);
}

export function sidebarMax({ middle, pane }: ColumnWidths, window: number): number {
  return within(SIDEBAR.min, window - middle - pane, SIDEBAR.max);
}

export function paneMax({ middle, sidebar }: ColumnWidths, window: number): number {
  return within(PANE.min, window - middle - sidebar, PANE.max);
}

export function listMin({ sidebar }: ColumnWidths, band: TitleBand): number {
  return listFloor(sidebar, band);
}

export function listMax(widths: ColumnWidths, band: TitleBand): number {
  return Math.max(listMin(widths, band), Math.min(LIST.max, widths.main - DETAIL_MIN));
}
