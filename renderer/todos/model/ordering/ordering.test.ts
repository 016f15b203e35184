import { expect, it, test } from 'vitest';
import type { LibraryTodo } from '../../../../main/library/todos/todo.ts';
import { idsOf, todo } from '../../todos.fixture.ts';
import { createLayouts } from '../todo-layout.ts';
import { sortTodos } from '../todo-sort.ts';
import { todoGroups } from '../todo-tree.ts';
import { dragSet, dropAt, dropLine, edgeStep, nudgeAt } from './drop-target.ts';
import { moveRows, planDrop } from './plan-drop.ts';
import { rankMove, settleBetween } from './rank-move.ts';

/** "a3" is an open row with the number 3, "a3!" a done one. The first is the newest. */
function line(text: string): LibraryTodo[] {
  return text.split(' ').map((word, place) => {
    const [, id = '', rank, done] = /^([a-z])(-?\d+)(!?)$/.exec(word) ?? [];
    const createdAt = new Date(Date.UTC(2026, 0, 20 - place)).toISOString();
    return todo(id, { sortOrder: Number(rank), createdAt, state: done ? 'done' : 'open' });
  });
}

const MOVES: [line: string, moving: string, target: string, anchors: string, plan?: string][] = [
  // Two that change places exchange their numbers.
  ['a1 b3 c5 d9', 'b', 'after c', '', 'c3 b5'],
  ['a1 b3 c5 d9', 'a', 'after a', '', ''],
  ['a1 b2 c3 d4', 'd', 'before a', '', 'd1 a2 b3 c4'],
  // Those that share a number stand by age: one new number is enough.
  ['a0 b0', 'b', 'before a', '', 'a1'],
  ['a0 b0 c0', 'c', 'before b', '', 'b1'],
  // What is done keeps its number, and so does a step that stands apart.
  ['a1 b2! c3', 'c', 'before b', '', 'c1'],
  ['a1! b1! c2', 'c', 'before b', '', undefined],
  ['a1 b5 c6', 'c', 'before b', 'b', 'c4'],
];

it.each(MOVES)('in "%s", %s goes %s (fixed: "%s"): %s', (text, moving, target, anchors, expected) => {
  const rows = line(text);
  const [side, id = ''] = target.split(' ');
  const placed = moveRows(rows, [moving], { id, after: side === 'after' });
  const plan = rankMove(rows, placed, new Set(anchors));
  expect(plan?.map((place) => place.id + place.sortOrder).join(' ')).toBe(expected);
  if (!plan) return;
  const ranks = new Map(plan.map((place) => [place.id, place.sortOrder]));
  const after = rows.map((row) => ({ ...row, sortOrder: ranks.get(row.id) ?? row.sortOrder }));
  expect(idsOf(sortTodos(after, 'custom'))).toBe(idsOf(placed));
});

test('a free run takes the cheaper way, up or down', () => {
  const rows = line('a9 b1 c2 d3');
  expect(settleBetween(rows, -1, 4)).toEqual([1, 1, 2, 3]);
  expect(settleBetween(line('a1! b4 c1!'), 0, 2)).toEqual([1]);
});

const ROWS = [
  todo('one'),
  todo('two'),
  todo('x', { parentId: 'two' }),
  todo('y', { parentId: 'two' }),
  todo('z', { parentId: 'two', state: 'done' }),
  todo('three'),
];
const layOut = createLayouts(() => false);
const layout = layOut(todoGroups(ROWS), ROWS);

test('in another order a drop makes the shown one the user’s own', () => {
  const plan = planDrop(layout, ['three'], { id: 'one', after: false }, 'due');
  expect(plan?.map(({ id }) => id)).toEqual(['three', 'one', 'two', 'x', 'y']);
  const inGroup = planDrop(layout, ['y'], { id: 'x', after: false }, 'due');
  expect(inGroup?.map(({ id }) => id)).toEqual(['one', 'two', 'y', 'x', 'three']);
  const many = Array.from({ length: 5001 }, (_, place) => todo(`row ${place}`));
  const long = layOut(todoGroups(many), many);
  expect(planDrop(long, ['row 0'], { id: 'row 1', after: true }, 'due')).toBeUndefined();
});

test.each([
  ['one', 'gone'],
  ['gone', 'one'],
])('%s dropped at %s, of which one has left the list meanwhile, changes no order', (moving, id) => {
  expect(planDrop(layout, [moving], { id, after: true }, 'due')).toBeUndefined();
});

const DROPS: [moving: string, over: string, below: boolean, target?: string][] = [
  ['one', 'three', true, 'three after'],
  ['one', 'three', false, 'three before'],
  ['one', 'x', false, 'two after'],
  ['one', 'one', true, undefined],
  ['two', 'x', true, undefined],
  ['y', 'two', true, 'x before'],
  ['x', 'two', true, 'y before'],
  ['x', 'y', true, 'y after'],
  ['x', 'three', true, undefined],
];

it.each(DROPS)('%s over %s (below: %s) lands %s', (moving, over, below, expected) => {
  const target = dropAt(layout, [moving], over, below);
  expect(target && `${target.id} ${target.after ? 'after' : 'before'}`).toBe(expected);
});

test('what is dragged, where the line stands, and a step by key', () => {
  expect(dragSet(layout, 'one', ['one', 'three'])).toEqual(['one', 'three']);
  expect(dragSet(layout, 'one', ['one', 'x'])).toEqual(['one']);
  expect(dragSet(layout, 'one', ['two', 'three'])).toEqual(['one']);
  expect(dropLine({ id: 'two', after: true }, ROWS.slice(2, 5))).toEqual({ id: 'z', after: true });
  expect(nudgeAt(layout, 'one', -1)).toBeUndefined();
  expect(nudgeAt(layout, 'y', -1)).toEqual({ id: 'x', after: false });
  expect(nudgeAt(layout, 'two', 1)).toEqual({ id: 'three', after: true });
});

it.each([
  [147, -1],
  [100, -20],
  [20, -20],
  [300, 0],
  [600, 20],
])('held at %i px, a list from 100 to 600 scrolls by %i', (y, step) => {
  expect(edgeStep(y, 100, 600)).toBe(step);
});
