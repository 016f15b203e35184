import { expect, test } from 'vitest';
import { boundAnswer, linesOf } from './answer-bounds.ts';
import { pacedCount, wholeCharacters } from './use-paced-text.ts';

test.for([
  [8192, '', 8192, false],
  [8192, 'b', 8192, true],
  [8190, '潮a', 8190, true],
  [8188, '🌊', 8190, false],
  [8189, '🌊', 8189, true],
] as const)('a preview of %i letters and "%s" keeps %i', ([letters, end, length, cut]) => {
  const bounded = boundAnswer('a'.repeat(letters) + end);
  expect([bounded.shown.length, bounded.cut]).toEqual([length, cut]);
});

test('runs of different heights are one line where they overlap by more than half', () => {
  const runs = [
    [40, 60],
    [0, 20],
    [4, 22],
    [18, 38],
  ] as const;
  expect(linesOf(runs.map(([top, bottom]) => ({ top, bottom }))).map(({ bottom }) => bottom)).toEqual([
    22, 38, 60,
  ]);
});

test('paced text grows evenly, and never ends in half a character', () => {
  expect([0, 30, 125, 240, 900].map((ms) => pacedCount(10, 34, ms))).toEqual([10, 13, 23, 34, 34]);
  expect([1, 2, 3, 9].map((count) => wholeCharacters('a🌊', count))).toEqual(['a', 'a', 'a🌊', 'a🌊']);
});
