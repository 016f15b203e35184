import { expect, test } from 'vitest';
import { stayBeforeFetch } from './passing.ts';

test('of files that somebody runs past, only the one at which they stay is worth fetching', () => {
  const shownAt = [1000, 1030, 1060, 1090, 2000];
  const waits = shownAt.map((now) => stayBeforeFetch(now));
  const isFetched = shownAt.map((now, place) => now + (waits[place] ?? 0) < (shownAt[place + 1] ?? Infinity));
  expect(isFetched).toEqual([true, false, false, true, true]);
  // Whoever comes to a file by a click doesn't wait for it.
  expect([waits[0], waits[4]]).toEqual([0, 0]);
});
