/*
 * Steps the level through chosen times, with random fixed at 0, to pin the easing's numbers.
 */
import { expect, test } from 'vitest';
import { barWidths, createLiveLevel } from './live-level.ts';

test('the bars rise quickly, fall slowly, and come to rest', () => {
  const level = createLiveLevel(() => 0);
  level.set(7);
  level.frame(0, false);
  // One ATTACK_S covers 1 - 1/e of the way, 0.632; each quiver goes halfway from 1 to 0.7.
  expect(level.frame(0.05, false)).toEqual({ level: expect.closeTo(0.632), jitter: Array(9).fill(0.85) });
  expect(level.frame(0.05, false).level).toBeCloseTo(0.632);

  // After a long stall they move no further than after a short one.
  level.set(0);
  // Two seconds count as 0.25: 0.632 × e^-1.25 = 0.181.
  expect(level.frame(2.05, true)).toEqual({ level: expect.closeTo(0.181), jitter: Array(9).fill(0.85) });
  for (let second = 3; second < 7; second++) level.frame(second, false);
  expect(barWidths(level.frame(7, false))).toEqual(Array(9).fill(3));
});
