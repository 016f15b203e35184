/**
 * The layout file: which main windows are open, with their tabs, and how wide each one's columns are. It is read
 * anew for every operation, and earlier versions of the application wrote it in other forms.
 */
import { createRecordFile } from '../../base/record-file.ts';
import { entryOf, filledText, listOf, mapOf, recordOf } from '../../base/values/stored-values.ts';
import { type ColumnPrefs, DEFAULT_COLUMNS, normalizeColumns } from './window-records.ts';
import { MAIN_CHAT_ROUTE, normalizeRoute, normalizeTabs, type SavedTabs } from './window-tabs.ts';

export interface SavedWindow extends SavedTabs {
  key: string;
}

interface Layout {
  layouts: { readonly [key: string]: ColumnPrefs };
  windows: SavedWindow[];
}

export type LayoutStore = ReturnType<typeof createLayoutStore>;

export function createLayoutStore(path: string) {
  const open = () => createRecordFile(path, isAnything);
  const read = () => layoutOf(open().all());

  function change(part: (layout: Layout) => Partial<Layout>): void {
    const file = open();
    const stored = file.all();
    const layout = layoutOf(stored);
    const formerForm = Object.fromEntries(Object.keys(stored).map((key) => [key, undefined]));
    file.update({ ...formerForm, ...layout, ...part(layout) });
  }

  return {
    get: (key: string): ColumnPrefs => entryOf(read().layouts, key) ?? DEFAULT_COLUMNS,

    set(key: string, columns: ColumnPrefs): void {
      change(({ layouts }) => ({ layouts: { ...layouts, [key]: normalizeColumns(columns) } }));
    },

    forget(key: string): void {
      if (!entryOf(read().layouts, key)) return;
      change(({ layouts: { [key]: _forgotten, ...layouts } }) => ({ layouts }));
    },

    windows: (): SavedWindow[] => read().windows,

    setWindows(windows: SavedWindow[]): void {
      change(() => ({ windows }));
    },
  };
}

const isAnything = (_value: unknown): _value is unknown => true;

/** The oldest form held the columns alone. */
function layoutOf(stored: Readonly<Record<string, unknown>>): Layout {
  const isCurrent = 'layouts' in stored || 'windows' in stored;
  return {
    layouts: mapOf(isCurrent ? stored.layouts : stored, normalizeColumns) ?? {},
    windows: isCurrent ? windowsOf(stored.windows) : [],
  };
}

/** An older form had an entry for each tab, and a group number that says which of them share a window. */
function windowsOf(stored: unknown): SavedWindow[] {
  const windows: SavedWindow[] = [];
  const groups = new Map<unknown, SavedWindow>();
  for (const entry of listOf(stored)) {
    const { key: storedKey, group, route } = recordOf(entry);
    const key = filledText(storedKey);
    if (!key) continue;
    if (!Number.isInteger(group)) {
      const tabs = normalizeTabs(entry);
      if (tabs) windows.push({ key, ...tabs });
      continue;
    }
    const tab = { route: normalizeRoute(route) ?? MAIN_CHAT_ROUTE };
    const window = groups.get(group);
    if (window) {
      window.tabs.push(tab);
      continue;
    }
    const first = { key, tabs: [tab], active: 0 };
    groups.set(group, first);
    windows.push(first);
  }
  return windows;
}
