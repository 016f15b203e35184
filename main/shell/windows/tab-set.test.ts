/*
 * Checks the tab rules on strings, where each letter stands for one tab and a number tells which
 * is shown. The table sends commands through applyTabCommand; closeAt is also called directly,
 * since the close command can't reach a tab that isn't shown.
 */
import { expect, test } from 'vitest';
import { applyTabCommand, closeAt } from './tab-set.ts';
import type { TabCommand } from './window-tabs.ts';

/**
 * Spreading the string makes one tab of each letter: set('abc', 1) has three tabs and shows b.
 */
const set = (tabs: string, active: number) => ({ tabs: [...tabs], active });

// The columns are the rule, the tabs and place before, the command, and the tabs and place after.
test.each<[string, string, number, TabCommand, string, number]>([
  ['new opens beside the tab shown', 'abc', 0, { kind: 'new' }, 'a+bc', 1],
  ['close shows the tab that followed', 'abc', 1, { kind: 'close' }, 'ac', 1],
  ['close of the last tab shows the one before', 'abc', 2, { kind: 'close' }, 'ab', 1],
  ['a window keeps its only tab', 'a', 0, { kind: 'close' }, 'a', 0],
  ['select counts from 1', 'abc', 0, { kind: 'select', position: 3 }, 'abc', 2],
  ['a place without a tab changes nothing', 'abc', 1, { kind: 'select', position: 5 }, 'abc', 1],
  ['last is wherever the last one is', 'abc', 0, { kind: 'select', position: 'last' }, 'abc', 2],
  ['a step goes round at the end', 'abc', 2, { kind: 'step', by: 1 }, 'abc', 0],
  ['and at the start', 'abc', 0, { kind: 'step', by: -1 }, 'abc', 2],
])('%s', (_rule, tabs, active, command, after, shown) => {
  // The fresh tab is '+', which no row starts with, so its place in the result shows where it was
  // put.
  expect(applyTabCommand(set(tabs, active), command, () => '+')).toEqual(set(after, shown));
});

test('closing a tab before the one shown keeps that one shown', () => {
  // Place 0 lies before 2, so the shown place drops to 1, where c now stands.
  expect(closeAt(set('abc', 2), 0)).toEqual(set('bc', 1));
  expect(closeAt(set('abc', 0), 2)).toEqual(set('ab', 0));
});
