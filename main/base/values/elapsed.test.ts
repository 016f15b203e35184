/*
 * Pins how lengths of time read: negatives as zero, part seconds dropped, hours shown once there
 * are some.
 */
import { expect, test } from 'vitest';
import { formatElapsed } from './elapsed.ts';

test.each([
  [-5_000, '0:00'],
  [7_900, '0:07'],
  [750_000, '12:30'],
  [3_599_999, '59:59'],
  [3_909_000, '1:05:09'],
])('%i ms read %s', (ms, text) => expect(formatElapsed(ms)).toBe(text));
