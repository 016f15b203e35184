/*
 * Checks the edges of the windows for finished to-dos, with dates in local time around a Monday
 * afternoon.
 */
import { expect, test } from 'vitest';
import { doneWithin } from './done-window.ts';

test('a week ends today and began six days before', () => {
  const monday = new Date(2026, 0, 12, 15);
  const doneOn = (day: number, hour = 0) => ({ completedAt: new Date(2026, 0, day, hour).toISOString() });
  // Midnight on the 6th is the very start of the week (12 − 6) and still counts; an hour earlier
  // doesn't.
  expect(doneWithin(doneOn(6), 'week', monday)).toBe(true);
  expect(doneWithin(doneOn(5, 23), 'week', monday)).toBe(false);
  expect(doneWithin(doneOn(5, 23), 'all', monday)).toBe(true);
  expect(doneWithin(doneOn(12), 'today', monday)).toBe(true);
  expect(doneWithin(doneOn(11, 23), 'today', monday)).toBe(false);
  expect(doneWithin({}, 'today', monday)).toBe(true);
  // Without `completedAt`, `updatedAt` decides.
  expect(doneWithin({ updatedAt: doneOn(11).completedAt }, 'today', monday)).toBe(false);
});
