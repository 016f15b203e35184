import { expect, test } from 'vitest';
import { ringDisplayState, ringReasonKey } from './ring-state.ts';

test.each([
  ['preparing', 'busy_receipt', 'waiting'],
  ['preparing', 'busy', 'preparing'],
  ['paused', 'busy_receipt', 'paused'],
  ['ready', undefined, 'ready'],
] as const)('a ring that is %s because of %s is shown as %s', (status, reason, shown) => {
  expect(ringDisplayState({ status, reason })).toBe(shown);
});

test.each([
  ['blocked', 'rejected_3', 'busy'],
  ['blocked', 'rejected_2', 'temporary'],
  ['reconnecting', 'never_heard_of', 'temporary'],
  ['blocked', 'never_heard_of', 'failed'],
  ['reconnecting', undefined, 'temporary'],
  ['blocked', 'constructor', 'failed'],
] as const)('%s because of %s is explained by "%s"', (status, reason, key) => {
  expect(ringReasonKey({ status, reason })).toBe(key);
});
