import { expect, test } from 'vitest';
import { buildRows, type TreeRow } from './tree-rows.ts';
import { collapseAll, expandAll, INITIAL_TREE, setOpen, showMore } from './tree-state.ts';

const written = (row: TreeRow) =>
  'hidden' in row ? `… ${row.hidden}` : [row.label, row.text].filter((part) => part !== undefined).join(': ');
const rows = (json: string, tree = INITIAL_TREE) => buildRows(JSON.parse(json), tree).map(written);

test.each([
  ['null', ['null']],
  ['[]', ['[]']],
  ['{}', ['{}']],
  ['"a\\n\\"b\\""', ['"a\\n\\"b\\""']],
  ['[1.0, 1E2, 1e-7, 1e999]', ['[4]', '0: 1', '1: 100', '2: 1e-7', '3: Infinity']],
  ['{"b": 1, "10": 2, "a": 3, "2": 4}', ['{4}', '2: 4', '10: 2', 'b: 1', 'a: 3']],
  ['{"a": {"b": {"c": 1}}}', ['{1}', 'a: {1}', 'b: {1}']],
  ['{"__proto__": {"a": 1}}', ['{1}', '__proto__: {1}', 'a: 1']],
])('%s', (json, expected) => {
  expect(rows(json)).toEqual(expected);
});

test('siblings keep their own state, whatever their keys look like', () => {
  const document = '{"a/b": {"c": 1}, "a~1b": {"c": 2}}';
  const paths = buildRows(JSON.parse(document), collapseAll()).map(({ path }) => path);
  expect(paths).toEqual(['', '/a~1b', '/a~01b']);
  expect(rows(document, setOpen(collapseAll(), '/a~1b', true))).toEqual([
    '{2}',
    'a/b: {1}',
    'c: 1',
    'a~1b: {1}',
  ]);
});

test('a long list is drawn page by page', () => {
  const list = JSON.stringify(Array.from({ length: 1700 }, () => 0));
  const two = showMore(showMore(INITIAL_TREE, ''), '');
  expect([INITIAL_TREE, two, showMore(two, '')].map((tree) => rows(list, tree).at(-1))).toEqual([
    '… 1200',
    '… 200',
    '1699: 0',
  ]);
});

test('everything opens, until there are enough rows and however deep it lies', () => {
  const deep = buildRows(JSON.parse(`${'['.repeat(20_000)}${']'.repeat(20_000)}`), expandAll());
  expect(deep).toHaveLength(5001);
  const wide = JSON.stringify(Array.from({ length: 400 }, () => Array.from({ length: 20 }, () => 0)));
  const closed = buildRows(JSON.parse(wide), expandAll()).filter((row) => 'open' in row && !row.open);
  expect(closed.length).toBeGreaterThan(100);
});
