import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { createLayoutStore } from './layout-store.ts';
import { DEFAULT_COLUMNS } from './window-records.ts';
import { singleTab } from './window-tabs.ts';

let path: string;
beforeEach(() => {
  path = join(mkdtempSync(join(tmpdir(), 'layout-')), 'window-layout.json');
});

const noriva = { route: { section: 'noriva' } };
const todos = { route: { section: 'todos' } };

test.each([
  ['nothing that reads', '{"windows":', [], 236],
  ['no object', '["main"]', [], 236],
  ['the columns alone, as at first', { main: { sidebar: 999 } }, [], 320],
  [
    'an entry for each tab, as later',
    {
      layouts: { main: { sidebar: 250.4 } },
      windows: [
        { key: 'main', group: 1, route: todos.route },
        { key: 'w2', group: 2, route: todos.route },
        { key: 'w3', group: 1, route: { section: 'nowhere' } },
      ],
    },
    [
      { key: 'main', tabs: [todos, noriva], active: 0 },
      { key: 'w2', tabs: [todos], active: 0 },
    ],
    250,
  ],
  [
    'windows, some of them unusable',
    {
      windows: [
        { key: '', ...singleTab() },
        null,
        { key: 'w2' },
        { key: 'w3', tabs: [{}, todos], active: 1 },
      ],
    },
    [{ key: 'w3', tabs: [todos], active: 0 }],
    236,
  ],
])('reads a file that holds %s', (_what, stored, windows, sidebar) => {
  writeFileSync(path, typeof stored === 'string' ? stored : JSON.stringify(stored));
  const store = createLayoutStore(path);
  expect(store.windows()).toEqual(windows);
  expect(store.get('main').sidebar).toBe(sidebar);

  store.set('w9', { ...DEFAULT_COLUMNS, list: 1000 });
  expect(JSON.parse(readFileSync(path, 'utf8'))).toMatchObject({ layouts: { w9: { list: 560 } }, windows });
  expect(store.get('main').sidebar).toBe(sidebar);
  store.forget('w9');
  expect(store.get('w9')).toEqual(DEFAULT_COLUMNS);
});

test('a change leaves what other windows keep as it is', () => {
  const store = createLayoutStore(path);
  store.set('main', { ...DEFAULT_COLUMNS, pane: 500 });
  store.setWindows([{ key: 'main', ...singleTab({ section: 'files' }) }]);
  store.set('w2', { ...DEFAULT_COLUMNS, listHidden: true });
  store.forget('w3');
  expect(store.get('main').pane).toBe(500);
  expect(store.windows()).toHaveLength(1);
});
