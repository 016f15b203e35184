/*
 * Draws a list whose order is a new array each time: compared by identity alone, state set while
 * drawing would never settle.
 */
import { createElement } from 'react';
import { renderToString } from 'react-dom/server';
import { expect, test } from 'vitest';
import { useListSelection } from './use-list-selection.ts';

function List() {
  return useListSelection({ order: ['a', 'b'], selectedId: 'b', onSelect() {} }).ids.join();
}

test('a screen may make its order anew at each drawing', () => {
  expect(renderToString(createElement(List))).toBe('b');
});
