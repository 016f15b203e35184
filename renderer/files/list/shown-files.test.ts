/*
 * Checks how files are narrowed and sorted, how the ids in the menus turn back into choices, and
 * where tiles are placed. The first two share three small files, while the tiles need only a
 * width.
 */
import { expect, test } from 'vitest';
import type { LibraryFile } from '../../../main/library/records/library-file.ts';
import { normalizeMenu } from '../../../main/shell/windows/window-records.ts';
import { DEFAULT_SORT } from '../../kit/files/file-list.ts';
import { isSort, type Narrowing, scopeMenu, shownFiles, viewChoice, viewMenu } from './shown-files.ts';
import { tileBox, tileGrid } from './tiles.ts';

/**
 * Two files have the same tag in different case, and the third has neither tags nor a date.
 */
const FILES: LibraryFile[] = [
  {
    id: 'plan',
    name: 'Plan.md',
    mimeType: 'text/markdown',
    tags: ['Sea'],
    updatedAt: '2026-01-02T00:00:00Z',
  },
  { id: 'map', name: 'Map.png', mimeType: 'image/png', tags: ['sea'], updatedAt: '2026-01-03T00:00:00Z' },
  { id: 'list', name: 'List.txt', mimeType: 'text/plain' },
];

// By default the newest comes first and the file without a date last. The tag 'Sea' finds 'sea' as
// well.
test.each<[Partial<Narrowing>, string[]]>([
  [{}, ['map', 'plan', 'list']],
  [{ filter: 'notes' }, ['plan', 'list']],
  [{ filter: 'documents' }, ['map']],
  [{ tag: 'Sea' }, ['map', 'plan']],
  [{ filter: 'notes', tag: 'Sea', sort: { key: 'name', direction: 'asc' } }, ['plan']],
])('narrowed by %o', (narrowing, ids) => {
  // The case is spread last and replaces only what it names.
  const shown = shownFiles(FILES, { filter: 'all', sort: DEFAULT_SORT, ...narrowing });
  expect(shown.map(({ id }) => id)).toEqual(ids);
});

test('the menus can be drawn, and what is chosen there is understood', () => {
  const items = [...viewMenu('grid', DEFAULT_SORT), ...scopeMenu(FILES, 'notes')];
  expect(normalizeMenu(items)).toEqual(items);
  // One entry is checked in each group. The 2 counts the Markdown file and the plain text.
  expect(items.flatMap((item) => (item.separator || !item.checked ? [] : item.label))).toEqual([
    'Grid',
    'Modified',
    'Descending',
    'Notes  2',
  ]);
  // toEqual passes over undefined keys, so each choice needs to list only what was found.
  expect(['layout:list', 'sort:size', 'order:asc', 'show:all', 'heading'].map(viewChoice)).toEqual([
    { layout: 'list' },
    { sort: { key: 'size' } },
    { sort: { direction: 'asc' } },
    { filter: 'all' },
    {},
  ]);
  expect([DEFAULT_SORT, { key: 'colour', direction: 'asc' }, null].map(isSort)).toEqual([true, false, false]);
});

test('tiles fill the width, each where the band looks for it', () => {
  const grid = tileGrid(360);
  expect(grid.columns).toBe(3);
  expect(tileGrid(40).columns).toBe(1);
  // With three columns, places 0 and 2 are the ends of the first row and 3 begins the second. The
  // margins left and right have to be equal.
  const [first, third, fourth] = [0, 2, 3].map((place) => tileBox(grid, place));
  expect(third?.right).toBeCloseTo(360 - (first?.left ?? 0));
  expect(fourth).toMatchObject({ left: first?.left, top: expect.any(Number) });
  expect(fourth?.top).toBeGreaterThan(first?.bottom ?? 0);
});
