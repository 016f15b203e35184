import { expect, test } from 'vitest';
import { uuidv7 } from './identifiers.ts';

test('carries the time first, then random bits under the version and the variant', () => {
  expect(uuidv7(0, () => {})).toBe('00000000-0000-7000-8000-000000000000');
  expect(uuidv7(0x0123456789ab, (bytes) => bytes.fill(0xff))).toBe('01234567-89ab-7fff-bfff-ffffffffffff');
  expect(uuidv7(2 ** 48 + 5, () => {})).toBe('00000000-0005-7000-8000-000000000000');
});

test('orders by time, and differs within one millisecond', () => {
  const now = 1_767_000_000_000;
  expect(uuidv7(now) < uuidv7(now + 1)).toBe(true);
  expect(new Set(Array.from({ length: 1000 }, () => uuidv7(now))).size).toBe(1000);
  expect(uuidv7()).toMatch(/^[0-9a-f]{8}-[0-9a-f]{4}-7[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/);
});
