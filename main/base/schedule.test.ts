import { expect, test } from 'vitest';
import { steadyClock } from './schedule.ts';

test('a piece of work goes on by itself from when it began, in whole milliseconds', () => {
  let [timeOfDay, sinceStart] = [1_000, 0.4];
  const now = steadyClock(
    () => timeOfDay,
    () => sinceStart,
  );
  expect(now()).toBe(1_000);
  [timeOfDay, sinceStart] = [0, 7.1];
  expect(now()).toBe(1_007);
});
