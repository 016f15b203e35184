import { expect, test } from 'vitest';
import { type ColumnPrefs, DEFAULT_COLUMNS } from '../../../main/shell/windows/window-records.ts';
import { type ColumnOptions, type ColumnWidths, resolveColumns } from '../../kit/columns/column-widths.ts';
import { toolbarInset } from '../../kit/columns/window-controls.ts';
import {
  type ColumnChange,
  type ColumnState,
  dragList,
  dragPane,
  dragSidebar,
  settle,
  stepList,
  stepPane,
  stepSidebar,
  toggleList,
  toggleSidebar,
  widthsOf,
} from './column-state.ts';

const options = (change: Partial<ColumnOptions> = {}): ColumnOptions => ({
  pane: false,
  list: false,
  threads: false,
  tabStrip: false,
  windows: false,
  ...change,
});
const [list, pane, threads] = [{ list: true }, { pane: true }, { threads: true }];

test.each<[string, number, Partial<ColumnOptions>, Partial<ColumnWidths>]>([
  ['room for all', 1280, list, { sidebar: 236, rail: false, list: 360 }],
  ['below 900 only icons are left', 899, list, { sidebar: 52, rail: true, list: 374 }],
  ['which leave a list more room on Windows', 899, { ...list, windows: true }, { list: 360 }],
  ['or under tabs', 899, { ...list, tabStrip: true }, { list: 360 }],
  ['conversations beside the icons', 780, threads, { sidebar: 300, rail: true }],
  ['where there is room', 779, threads, { sidebar: 52 }],
  ['a list makes room for a pane', 1280, { ...list, ...pane }, { sidebar: 236, list: 324, pane: 360 }],
  ['and goes for one', 1235, { ...list, ...pane }, { list: 0, pane: 500 }],
  ['a pane turns the sidebar into icons', 1039, pane, { sidebar: 52, rail: true }],
  ['not before it has to', 1040, pane, { sidebar: 200, rail: false, pane: 360 }],
  ['a pane takes half of what is left', 1600, pane, { pane: 682 }],
  ['up to a limit', 2400, pane, { pane: 720 }],
])('%s', (_rule, window, change, widths) => {
  expect(resolveColumns(DEFAULT_COLUMNS, window, options(change))).toMatchObject(widths);
});

test.each([
  [236, false, false, 20],
  [52, false, false, 114],
  [52, false, true, 40],
  [52, true, false, 20],
])(
  'beside %i px a toolbar keeps clear of the buttons (tabs %s, Windows %s)',
  (sidebar, tabStrip, windows, inset) => {
    expect(toolbarInset(sidebar, { tabStrip, windows })).toBe(inset);
  },
);

const state = (window: number, layout: Partial<ColumnPrefs> = {}): ColumnState => ({
  layout: { ...DEFAULT_COLUMNS, ...layout },
  window,
  keepSidebar: false,
  keepList: false,
});

test.each<[string, ColumnChange, number, Partial<ColumnPrefs>, Partial<ColumnOptions>, Partial<ColumnPrefs>]>(
  [
    [
      'a rail opens only when it is dragged far enough',
      dragSidebar(52 + 119),
      1280,
      { sidebarCollapsed: true },
      {},
      { sidebarCollapsed: true, sidebar: 236 },
    ],
    [
      'then',
      dragSidebar(52 + 120),
      1280,
      { sidebarCollapsed: true },
      {},
      { sidebarCollapsed: false, sidebar: 200 },
    ],
    [
      'a sidebar dragged shut keeps its width for later',
      dragSidebar(159),
      1280,
      { sidebar: 300 },
      {},
      { sidebarCollapsed: true, sidebar: 300 },
    ],
    [
      'a key never shuts it',
      stepSidebar(-16),
      1280,
      { sidebar: 200 },
      {},
      { sidebarCollapsed: false, sidebar: 200 },
    ],
    ['a key opens it', stepSidebar(16), 1280, { sidebarCollapsed: true }, {}, { sidebarCollapsed: false }],
    ['a list dragged shut is hidden', dragList(279), 1280, {}, list, { listHidden: true, list: 360 }],
    ['a key never hides it', stepList(-16), 1280, { list: 280 }, list, { listHidden: false, list: 280 }],
    ['the page keeps its room', dragList(900), 1280, {}, list, { list: 560 }],
    ['a pane leaves the page its room', dragPane(2000), 1280, {}, pane, { pane: 564 }],
    ['a pane is stepped from its width', stepPane(-16), 1600, {}, pane, { pane: 666 }],
  ],
)('%s', (_rule, change, window, layout, given, changed) => {
  expect(change(state(window, layout), options(given)).layout).toMatchObject(changed);
});

test('what a narrow window took can be had back, for as long as it is narrow', () => {
  const narrow = options({ ...list, ...pane });
  const asked = toggleList(toggleSidebar(state(900), narrow), narrow);
  expect(asked.layout).toBe(toggleList(asked, narrow).layout);
  expect(widthsOf(asked, narrow)).toMatchObject({ rail: false, list: 280 });
  expect(widthsOf(toggleSidebar(asked, narrow), narrow).rail).toBe(true);
  expect(settle(asked, narrow)).toBe(asked);
  const wide = settle({ ...asked, window: 1600 }, narrow);
  expect(wide).toMatchObject({ keepSidebar: false, keepList: false });
  expect(toggleSidebar(wide, narrow).layout.sidebarCollapsed).toBe(true);
});
