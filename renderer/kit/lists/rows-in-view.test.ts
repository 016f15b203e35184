/*
 * Checks with random key lists that tops carried over from earlier ones equal tops worked out from
 * nothing.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { rowTops } from './rows-in-view.ts';

const ESTIMATE = 40;
const keys = fc.uniqueArray(fc.constantFrom(...'abcdefgh'));

test('tops that follow a change are as if worked out anew', () => {
  // Only four of the eight keys have a height, 20 to 23; the others count as the estimate.
  const first = new Map([...'aceg'].map((key, place) => [key, 20 + place]));
  fc.assert(
    fc.property(keys, keys, keys, (before, now, measured) => {
      const known = { keys: before, tops: rowTops(before, first, ESTIMATE), measured };
      // Measured heights start at 50, so they differ from all first ones.
      const heights = new Map([...first, ...measured.map((key, place) => [key, 50 + place] as const)]);
      expect(rowTops(now, heights, ESTIMATE, known)).toEqual(rowTops(now, heights, ESTIMATE));
    }),
  );
});
