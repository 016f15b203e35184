import { expect, test } from 'vitest';
import { shiftInto } from './keep-inside.ts';

const ROOM = { start: 100, end: 500 };

test.each([
  ['a layer that fits stays', 120, 480, 0],
  ['one that begins too early is brought in, in whole pixels', 90.4, 300, 10],
  ['one that ends too late moves back', 300, 510.2, -11],
  ['one that is longer than the room keeps its start', 110, 600, -10],
  ['one that begins at the edge and is too long stays', 100, 600, 0],
])('%s', (_, start, end, shift) => {
  expect(shiftInto(ROOM, { start, end })).toBe(shift);
});
