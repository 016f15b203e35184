/*
 * Sends values through `toFrame` and `fromFrame` and compares what comes out with what went in.
 * The first table holds values that must arrive equal, the second those that must be refused.
 */
import { expect, test } from 'vitest';
import { fromFrame, toFrame } from './clone.ts';

/**
 * A frame carries a list, so the value is wrapped in one and taken out again.
 */
const crossed = (value: unknown) => fromFrame(toFrame([value]))[0];

test.each([
  ['plain records', { rows: [{ id: 'a', count: 2, none: null }] }],
  ['a member that holds nothing', { title: undefined, of: { id: 'a' } }],
  ['nothing in a list', ['first', undefined, null]],
  ['numbers that JSON lacks', [Number.NaN, Number.NEGATIVE_INFINITY]],
  ['a date', { at: new Date(1_700_000_000_000) }],
  [
    'several byte arrays',
    [new Uint8Array([1, 2, 3]), { sound: new Int16Array([-1, 300]) }, new Uint8Array()],
  ],
  ['a buffer among texts', { text: 'naïve “quotes”', buffer: new Uint8Array([255]).buffer }],
])('%s cross whole', (_case, value) => {
  // The strict comparison tells a member that is undefined from one that is missing, which
  // `toEqual` would let pass.
  expect(crossed(value)).toStrictEqual(value);
});

test.each([
  ['a function', { act: () => {} }],
  ['a symbol', [Symbol('mark')]],
  ['a promise', Promise.resolve()],
  ['a file among records', { files: [new File([], 'notes.txt')] }],
])('%s is refused', (_case, value) => {
  expect(() => crossed(value)).toThrow('An object could not be cloned.');
});
