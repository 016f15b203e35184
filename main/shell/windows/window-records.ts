/**
 * What a page says of its window: how wide its columns are, and which menu the core should draw for it. Both come
 * from outside the core, the columns also from a file of an earlier version.
 */
import { isFiniteNumber, isRecord } from '../../base/values/stored-values.ts';
import { within } from '../../base/values/within.ts';

/** A point in the window at which something opens. */
export interface Anchor {
  x: number;
  y: number;
}

export interface ColumnPrefs {
  /** Pixels, as the two below. */
  sidebar: number;
  /** None until the user has dragged it. */
  pane: number | null;
  list: number;
  sidebarCollapsed: boolean;
  listHidden: boolean;
  /** What is folded shut in the sidebar. */
  collapsedSections: string[];
}

export const SIDEBAR = { default: 236, min: 200, max: 320 } as const;
export const LIST = { default: 360, min: 280, max: 560 } as const;
export const PANE = { min: 360, max: 4000 } as const;

export const DEFAULT_COLUMNS: ColumnPrefs = {
  sidebar: SIDEBAR.default,
  pane: null,
  list: LIST.default,
  sidebarCollapsed: false,
  listHidden: false,
  collapsedSections: [],
};

export function normalizeColumns(value: unknown): ColumnPrefs {
  const columns = isRecord(value) ? value : {};
  return {
    sidebar: width(columns.sidebar, SIDEBAR) ?? SIDEBAR.default,
    pane: width(columns.pane, PANE) ?? null,
    list: width(columns.list, LIST) ?? LIST.default,
    sidebarCollapsed: columns.sidebarCollapsed === true,
    listHidden: columns.listHidden === true,
    collapsedSections: foldsOf(columns.collapsedSections),
  };
}

function width(value: unknown, { min, max }: { min: number; max: number }): number | undefined {
  return isFiniteNumber(value) ? within(min, Math.round(value), max) : undefined;
}

export const SIDEBAR_SECTIONS = ['noriva', 'agents', 'library'] as const;
export const THREAD_GROUPS = ['pinned', 'threads'] as const;
const SECTION_FOLD = /^section:[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}$/;
const TREE_FOLD = /^tree:[A-Za-z0-9_:.-]{1,200}$/;
const MOST_TREE_FOLDS = 200;

/** Conversation trees come and go without telling, so only the ones folded last are kept. */
export function foldsOf(value: unknown): string[] {
  const folds = new Set(Array.isArray(value) ? value : []);
  const named = (pattern: RegExp) =>
    [...folds].filter((fold): fold is string => typeof fold === 'string' && pattern.test(fold));
  return [
    ...[...SIDEBAR_SECTIONS, ...THREAD_GROUPS].filter((fold) => folds.has(fold)),
    ...named(SECTION_FOLD),
    ...named(TREE_FOLD).slice(-MOST_TREE_FOLDS),
  ];
}

export type MenuSpec = MenuEntry[];
export type MenuEntry = { separator: true } | MenuItem;

export interface MenuItem {
  separator?: undefined;
  /** What the menu answers when the item is chosen. */
  id: string;
  label: string;
  sublabel?: string;
  enabled?: false;
  /** Makes it an item with a check mark. */
  checked?: boolean;
  /** A hint beside the label: the page handles the key itself. */
  accelerator?: string;
  submenu?: MenuSpec;
}

export const MAX_MENU_ITEMS = 22;
export const MAX_LABEL = 120;
const MAX_ITEM_ID = 64;
/** A menu and its submenus, which have none of their own. */
const MAX_DEPTH = 2;
const ACCELERATOR = /^[A-Za-z0-9+]{1,30}$/;

/**
 * A menu that a page asks for. One wrong entry makes the whole menu wrong; an optional part that is wrong is left out.
 */
export function normalizeMenu(value: unknown, depth = 0): MenuSpec | undefined {
  if (!Array.isArray(value) || value.length < 1 || value.length > MAX_MENU_ITEMS) return undefined;
  const entries = Array.from(value, (entry) => menuEntry(entry, depth));
  return entries.every((entry) => entry !== undefined) ? entries : undefined;
}

function menuEntry(value: unknown, depth: number): MenuEntry | undefined {
  if (!isRecord(value)) return undefined;
  if (value.separator === true) return { separator: true };
  const { id, label, sublabel, enabled, checked, accelerator } = value;
  if (!isShortText(id, MAX_ITEM_ID) || !isShortText(label, MAX_LABEL)) return undefined;
  const hasSubmenu = value.submenu !== undefined;
  const submenu = hasSubmenu && depth + 1 < MAX_DEPTH ? normalizeMenu(value.submenu, depth + 1) : undefined;
  if (hasSubmenu && !submenu) return undefined;
  return {
    id,
    label,
    ...(isShortText(sublabel, MAX_LABEL) && { sublabel }),
    ...(enabled === false && { enabled }),
    ...(typeof checked === 'boolean' && { checked }),
    ...(typeof accelerator === 'string' && ACCELERATOR.test(accelerator) && { accelerator }),
    ...(submenu && { submenu }),
  };
}

function isShortText(value: unknown, most: number): value is string {
  return typeof value === 'string' && value.length >= 1 && value.length <= most;
}
