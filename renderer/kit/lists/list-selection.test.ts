/*
 * Pins down how a list's selection answers clicks, steps, vanished rows and a drawn box. The two
 * tables hold a selection, an input and the selection expected after it, and run against the same
 * five ids. Results are compared by value, except where nothing may change: there the very same
 * object has to come back.
 */
import { expect, test } from 'vitest';
import {
  clickSelection,
  idsInBox,
  type ListSelection,
  moveSelection,
  NO_SELECTION,
  only,
  pruneSelection,
  type Step,
  selectAll,
} from './list-selection.ts';

const ORDER = ['a', 'b', 'c', 'd', 'e'];

/**
 * Each letter is an id of its own, in the order of selecting: "dac" means d first and c last.
 */
function selection(ids: string, anchor?: string, focus?: string): ListSelection {
  return { ids: new Set(ids), anchor, focus };
}

/**
 * A range starts at the anchor, not at the focus: with the anchor at b, a click on a turns b to d
 * into a and b. Taking c out of "dac" moves the focus to a, the newest left, but only if c had it.
 */
const CLICKS: [ListSelection, string, 'plain' | 'shift' | 'meta', ListSelection][] = [
  [selection('ab', 'a', 'b'), 'd', 'plain', only('d')],
  [NO_SELECTION, 'c', 'shift', only('c')],
  [selection('b', 'b', 'b'), 'd', 'shift', selection('bcd', 'b', 'd')],
  [selection('bcd', 'b', 'd'), 'a', 'shift', selection('ab', 'b', 'a')],
  [selection('', undefined, 'b'), 'd', 'shift', selection('bcd', 'd', 'd')],
  [selection('b', 'gone', 'b'), 'd', 'shift', selection('d', 'gone', 'd')],
  [only('a'), 'c', 'meta', selection('ac', 'c', 'c')],
  [selection('dac', 'd', 'c'), 'c', 'meta', selection('da', 'c', 'a')],
  [selection('dac', 'd', 'd'), 'c', 'meta', selection('da', 'c', 'd')],
  [only('a'), 'a', 'meta', selection('', 'a')],
];

test.each(CLICKS)('from %o, a click on %s (%s) gives %o', (before, id, held, after) => {
  const modifiers = { shift: held === 'shift', meta: held === 'meta' };
  expect(clickSelection(before, ORDER, id, modifiers)).toEqual(after);
});

/**
 * Steps stop at the ends: from d, place 3, four on would be 7 and is cut to 4, which is e. Without
 * a focus, a step forward begins at a and one back at e.
 */
const STEPS: [ListSelection, Step, boolean, ListSelection][] = [
  [NO_SELECTION, 1, false, only('a')],
  [NO_SELECTION, -1, false, only('e')],
  [only('d'), 4, false, only('e')],
  [only('b'), -4, false, only('a')],
  [selection('bc', 'b', 'c'), 1, false, only('d')],
  [selection('bc', 'b', 'c'), 1, true, selection('bcd', 'b', 'd')],
  [only('c'), 'first', true, selection('abc', 'c', 'a')],
  [only('c'), 'last', true, selection('cde', 'c', 'e')],
  [NO_SELECTION, 'last', true, only('e')],
];

test.each(STEPS)('from %o, a step of %s (with shift: %s) gives %o', (before, step, shift, after) => {
  expect(moveSelection(before, ORDER, step, shift)).toEqual(after);
});

test('a selection follows its rows as they leave, and stays the same value when none did', () => {
  const before = selection('dab', 'd', 'b');
  // With b gone, the focus falls to a, selected after d.
  expect(pruneSelection(before, ['a', 'c', 'd'])).toEqual(selection('da', 'd', 'a'));
  // A lost anchor gets no substitute, while b keeps the focus.
  expect(pruneSelection(before, ['a', 'b'])).toEqual(selection('ab', undefined, 'b'));
  expect(pruneSelection(before, [])).toEqual(selection(''));
  // The focus is on no listed row, yet no selected id has left, so nothing is pruned.
  const shownElsewhere = selection('a', 'a', 'gone');
  expect(pruneSelection(shownElsewhere, ORDER)).toBe(shownElsewhere);
  expect(moveSelection(before, [], 1)).toBe(before);
  expect(selectAll(ORDER, 'c')).toEqual(selection('abcde', 'a', 'c'));
});

test('a box holds the tiles that it overlaps, not those that it touches', () => {
  const tile = (id: string, left: number, top: number) => ({
    id,
    box: { left, top, right: left + 10, bottom: top + 10 },
  });
  const tiles = [tile('a', 0, 0), tile('b', 10, 0), tile('c', 0, 10), tile('d', 10, 10)];
  // The box ends at 10, where b and d begin, so it only touches them. Its bottom, 12, reaches past
  // the top of c at 10.
  expect(idsInBox({ left: 5, top: 5, right: 10, bottom: 12 }, tiles)).toEqual(['a', 'c']);
});
