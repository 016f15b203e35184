import { expect, test } from 'vitest';
import { drawnPart } from './in-sight.ts';

test.each([
  ['at its top', { first: 0, last: 10, columns: 1 }, [0, 16, 0, 9984]],
  ['in the middle', { first: 5000, last: 5010, columns: 1 }, [4994, 5016, 4994, 4984]],
  ['at its end', { first: 9995, last: 10_005, columns: 1 }, [9989, 10_000, 9989, 0]],
  ['below what is in sight', { first: -90, last: -80, columns: 1 }, [0, 0, 0, 10_000]],
  ['above what is in sight', { first: 12_000, last: 12_010, columns: 1 }, [10_000, 10_000, 10_000, 0]],
  ['in three columns', { first: 3330, last: 3340, columns: 3 }, [9972, 10_000, 3324, 0]],
])('of a list of 10,000 %s, only what is in sight is drawn', (_, sight, part) => {
  expect(Object.values(drawnPart(sight, 10_000))).toEqual(part);
});
