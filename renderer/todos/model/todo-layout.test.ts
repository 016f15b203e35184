import { expect, it, test, vi } from 'vitest';
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import { idsOf, todo } from '../todos.fixture.ts';
import { withoutNewStamps } from './changed-rows.ts';
import { blockLabel, createBlocks } from './todo-blocks.ts';
import { treeOf } from './todo-cascade.ts';
import { createLayouts, groupDue } from './todo-layout.ts';
import { createSorting, sameDue, sortTodos } from './todo-sort.ts';
import { canMoveUnder, todoGroups } from './todo-tree.ts';

const NONE = new Map<string, string>();
const TODAY = new Date(2026, 2, 10, 12);

it.each([
  ['added', 'b a d c e'],
  ['due', 'c b d a e'],
  ['priority', 'a c b d e'],
  ['custom', 'd e b a c'],
] as const)('sorted by %s', (sort, order) => {
  const rows = [
    todo('b', { due: '2026-03-12', sortOrder: 2, createdAt: '2026-03-02T10:00:00Z' }),
    todo('a', { priority: 'high', sortOrder: 2, createdAt: '2026-03-01T10:00:00Z' }),
    todo('d', { due: 'soon', sortOrder: -1 }),
    todo('c', { due: '2026-03-11', sortOrder: 5 }),
    todo('e', { priority: 'low' }),
  ];
  expect(idsOf(sortTodos(rows, sort))).toBe(order);
});

test('a list that is sorted again is as if sorted anew', () => {
  const sorted = createSorting();
  const rows = [todo('a', { due: '2026-03-12' }), todo('b', { due: '2026-03-11' }), todo('c')];
  expect(idsOf(sorted(rows, 'due', NONE))).toBe('b a c');
  const ticked = rows.map((row) => (row.id === 'a' ? { ...row, state: 'done' } : row));
  expect(sorted(ticked, 'due', NONE)).toEqual(sortTodos(ticked, 'due'));
  const moved = ticked.map((row) => (row.id === 'a' ? { ...row, due: '2026-03-01' } : row));
  expect(idsOf(sorted(moved, 'due', NONE))).toBe('a b c');
  expect(idsOf(sorted(moved, 'due', new Map([['c', '2026-02-01']])))).toBe('c a b');
  expect(idsOf(sorted(ticked, 'due', new Map([['c', '2026-03-12']])))).toBe('b a c');
  expect(idsOf(sorted(ticked, 'due', new Map([['a', '2026-03-10']])))).toBe('a b c');
  expect(idsOf(sorted(ticked, 'due', NONE))).toBe('b a c');
  expect(idsOf(sorted(moved.toReversed(), 'added', NONE))).toBe('c b a');
});

it.each([
  ['stamped anew', { completedAt: '2026-03-10T09:00:00.080Z', updatedAt: '2026-03-10T09:00:00.081Z' }, true],
  ['completed on another day', { completedAt: '2026-03-02T09:00:00Z' }, false],
  ['open again', { completedAt: undefined }, false],
  ['renamed', { title: 'Other' }, false],
])('a to-do that was %s', (_, change, staysListed) => {
  const stamps = { completedAt: '2026-03-10T09:00:00.070Z', updatedAt: '2026-03-10T09:00:00.070Z' };
  const before = [todo('a', stamps), todo('b')];
  const rows = before.map((row) => (row.id === 'a' ? { ...row, ...change } : row));
  expect(withoutNewStamps(before, rows)).toBe(staysListed ? before : rows);
});

/** Every bad parent leaves its row at the top, and nothing ever hangs two levels deep. */
test('a tree has one level, whatever the rows say', () => {
  const rows = [
    todo('self', { parentId: 'self' }),
    todo('lost', { parentId: 'gone' }),
    todo('one', { parentId: 'other' }),
    todo('other', { parentId: 'one' }),
    todo('words', { type: 'share' }),
    todo('of words', { parentId: 'words' }),
    todo('parent'),
    todo('step', { parentId: 'parent' }),
    todo('step of step', { parentId: 'step' }),
    todo('dismissed', { parentId: 'parent', state: 'dismissed' }),
  ];
  const tree = todoGroups(rows);
  expect([...tree.parentOf]).toEqual([['step', 'parent']]);
  const layout = createLayouts(() => true)(tree, rows);
  expect(layout.openTop).toHaveLength(rows.length - 2);
  const canMove = (row: LibraryTodo | undefined, under: LibraryTodo | undefined) =>
    row !== undefined && under !== undefined && canMoveUnder(row, under, tree);
  expect(canMove(rows[1], rows[6])).toBe(true);
  expect(canMove(rows[6], rows[1])).toBe(false);
  expect(canMove(rows[1], rows[7])).toBe(false);
});

test('steps stand under their parent, unless that is done and they are not, or the list leaves it out', () => {
  const rows = [
    todo('late', { due: '2026-03-20' }),
    todo('parent'),
    todo('done step', { parentId: 'parent', state: 'done' }),
    todo('urgent step', { parentId: 'parent', due: '2026-03-11' }),
    todo('over', { state: 'done' }),
    todo('left', { parentId: 'over' }),
    todo('ticked', { parentId: 'over', state: 'done' }),
    todo('of hidden', { parentId: 'hidden' }),
  ];
  const tree = todoGroups([...rows, todo('hidden')]);
  const due = groupDue(tree);
  const all = createSorting()(rows, 'due', due);
  const layout = createLayouts(({ id }) => id === 'over' || id === 'ticked')(tree, all);
  expect(idsOf(layout.openTop)).toBe('parent late left of hidden');
  expect(idsOf(layout.doneTop)).toBe('over');
  expect(idsOf(layout.kids.get('parent') ?? [])).toBe('urgent step done step');
  expect(idsOf(layout.kids.get('over') ?? [])).toBe('ticked');
  expect([...layout.apart]).toEqual(['left', 'of hidden']);
  expect([...due]).toEqual([['parent', '2026-03-11']]);
});

test('blocks: what is pressing, the days on which something was added, and the rest', () => {
  const added = (daysAgo: number) => new Date(2026, 2, 10 - daysAgo, 9).toISOString();
  const rows = [
    todo('older', { createdAt: added(3) }),
    todo('in 8 days', { due: '2026-03-18', createdAt: added(0) }),
    todo('in 7 days', { due: '2026-03-17', createdAt: added(0) }),
    todo('overdue', { due: '2025-01-01' }),
    todo('odd day', { due: 'someday', createdAt: added(0) }),
    todo('odd time', { createdAt: 'long ago' }),
    todo('waits', { state: 'waiting', createdAt: added(1) }),
    todo('asked', { executionSessionId: 'thread', createdAt: added(1) }),
    todo('parent', { createdAt: added(1) }),
  ];
  const due = new Map([['parent', '2026-03-12']]);
  const blocks = createBlocks({ asking: new Set(['thread']), today: TODAY })(rows, due);
  expect(blocks.map((block) => [blockLabel(block, TODAY), idsOf(block.todos)])).toEqual([
    ['Due soon', 'in 7 days overdue waits asked parent'],
    ['Today', 'in 8 days odd day'],
    ['Sat, Mar 7', 'older'],
    ['Earlier', 'odd time'],
  ]);
});

test('whoever travels finds what was added under the days of where they are', () => {
  const rows = ['2026-03-09T20:00:00Z', '2026-03-09T12:00:00Z'].map((createdAt) =>
    todo(createdAt, { createdAt }),
  );
  const blocksIn = (zone: string) => {
    vi.stubEnv('TZ', zone);
    return createBlocks({ asking: new Set(), today: TODAY })(rows, NONE).map(({ todos }) => todos.length);
  };
  expect([blocksIn('Europe/Lisbon'), blocksIn('Asia/Tokyo')]).toEqual([[2], [1, 1]]);
});

test('a list that was laid out before is laid out again as if it were new', () => {
  const createdAt = (place: number) => new Date(2026, 2, 1 + (place % 3), 9).toISOString();
  let rows = Array.from({ length: 12 }, (_, place) =>
    todo(`${place}`, {
      createdAt: createdAt(place),
      due: place % 4 === 0 ? '2026-03-12' : undefined,
      parentId: place % 3 === 2 ? `${place - 1}` : undefined,
    }),
  );
  const sources = { asking: new Set<string>(), today: TODAY };
  const layOutAgain = createLayouts(() => true);
  const inBlocks = createBlocks(sources);
  let tree = treeOf(rows);
  let due = groupDue(tree);

  const changes = (['done', 'open'] as const).flatMap((state) => rows.map((_, place) => ({ place, state })));
  for (const { place, state } of [...changes, ...changes.toReversed()]) {
    rows = rows.map((row, at) => (at === place ? { ...row, state } : row));
    const before = tree;
    tree = treeOf(rows);
    if (tree.childrenOf !== before.childrenOf) due = sameDue(due, groupDue(tree));
    const layout = layOutAgain(tree, rows);
    expect(layout).toEqual(createLayouts(() => true)(todoGroups(rows), rows));
    expect(due).toEqual(groupDue(todoGroups(rows)));
    expect(inBlocks(layout.openTop, due)).toEqual(createBlocks(sources)(layout.openTop, due));
  }
});
