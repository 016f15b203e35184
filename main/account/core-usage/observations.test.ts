/*
 * Gives page reports to `desktopCoreEvent`, which must hand back the very object it was given or
 * throw the message of the check that failed. The refused ones have a field changed or added, lack
 * the fields of their kind, or are of no known kind.
 */
import { expect, test } from 'vitest';
import { desktopCoreEvent } from './observations.ts';

const id = '0189f7a0-1111-4222-8333-444444444444';
const common = { eventId: id, clockId: id, occurredAtMs: 1, monotonicMs: 5 };
/**
 * Received at 5, after sending at 4 and equal to the common `monotonicMs`: changing one number is
 * enough to break either rule.
 */
const anchor = { kind: 'clock_anchor', probeId: id, sentMonotonicMs: 4, receivedMonotonicMs: 5, ...common };
const visible = {
  kind: 'visible',
  resultKind: 'answer',
  resultId: id,
  resultVersion: id,
  phase: 'first_content',
  platform: 'windows',
  ...common,
};

// The upper-case id must pass and must not be rewritten.
test.each([anchor, visible, { ...visible, eventId: id.toUpperCase() }])(
  '%o is kept as it is',
  (observation) => {
    expect(desktopCoreEvent(observation)).toBe(observation);
  },
);

test.each([
  [{ ...anchor, monotonicMs: 6 }, 'Invalid clock receipt.'],
  [{ ...anchor, sentMonotonicMs: 6 }, 'Invalid clock receipt.'],
  [{ ...visible, platform: 'linux' }, 'Invalid core visibility.'],
  [{ ...visible, text: 'what was said' }, 'Invalid core observation.'],
  [{ ...visible, occurredAtMs: -1 }, 'Invalid core observation.'],
  [{ ...visible, eventId: '0189f7a0-1111-9222-8333-444444444444' }, 'Invalid core observation.'],
  [{ ...common, kind: 'input', inputId: id }, 'Invalid core input.'],
  [{ ...common, kind: 'link' }, 'Invalid core link.'],
  [{ ...common, kind: 'feedback_shown' }, 'Invalid feedback visibility.'],
  [{ ...common, kind: 'constructor' }, 'Invalid core observation.'],
  [undefined, 'Invalid core observation.'],
  [[visible], 'Invalid core observation.'],
])('%o is refused: %s', (observation, message) => {
  expect(() => desktopCoreEvent(observation)).toThrow(message);
});
