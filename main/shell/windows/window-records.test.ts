/*
 * Feeds malformed page input to the normalizers: columns and folds are repaired value by value,
 * whereas a menu with one broken entry is refused whole.
 */
import { expect, test } from 'vitest';
import { DEFAULT_COLUMNS, foldsOf, normalizeColumns, normalizeMenu } from './window-records.ts';

test('columns from anywhere are widths that a window can have', () => {
  expect(normalizeColumns(undefined)).toEqual(DEFAULT_COLUMNS);
  // Numbers are clamped to their column's range, so 150 rises to 200 and 600 falls to 560. Only a
  // literal true hides the list, so 'yes' doesn't.
  expect(normalizeColumns({ sidebar: 150, list: 600, pane: 5000, listHidden: 'yes' })).toEqual({
    ...DEFAULT_COLUMNS,
    sidebar: 200,
    list: 560,
    pane: 4000,
  });
  expect(normalizeColumns({ sidebar: 250.5, pane: '400' })).toMatchObject({ sidebar: 251, pane: null });
});

test('folds have their order, each once, and only the newest trees stay', () => {
  const section = 'section:0b8f5c1e-7d2a-4c3b-9e6f-1a2b3c4d5e6f';
  const trees = Array.from({ length: 250 }, (_, index) => `tree:${index}`);
  const folds = foldsOf([...trees, section, 'threads', section.toUpperCase(), 'noriva', 'threads', 5]);
  expect(folds.slice(0, 4)).toEqual(['noriva', 'threads', section, 'tree:50']);
  // Two named folds, one section and the last 200 of 250 trees; the uppercase section fails its
  // pattern and the number 5 is dropped.
  expect(folds).toHaveLength(203);
});

const item = { id: 'a', label: 'A' };

test('a menu loses what is wrong about an item, but not the item', () => {
  const given = [
    { separator: true, label: 'x' },
    { ...item, sublabel: 'x'.repeat(121), enabled: 'no', accelerator: 'Ctrl A', more: 1 },
    { ...item, enabled: false, checked: false, accelerator: 'Ctrl+A', submenu: [item] },
  ];
  expect(normalizeMenu(given)).toEqual([
    { separator: true },
    item,
    { ...item, enabled: false, checked: false, accelerator: 'Ctrl+A', submenu: [item] },
  ]);
});

// 23 items are one over the limit. Array.from turns the hole into an undefined entry, which is
// refused like any other non-record.
test.each([
  ['nothing in it', []],
  ['too much in it', Array(23).fill(item)],
  ['a hole', Object.assign(Array(3), { 0: item, 2: item })],
  ['an item without a label', [{ ...item, label: '' }]],
  ['a menu in a submenu', [{ ...item, submenu: [{ ...item, submenu: [item] }] }]],
])('a menu with %s is none', (_what, given) => {
  expect(normalizeMenu(given)).toBeUndefined();
});
