/*
 * Checks how many milliseconds count as heard, with made-up positions and clock times in place of
 * sound and waiting. Each row's steps run through a fresh counter, and the answer to its last
 * sample is compared.
 */
import { expect, test } from 'vitest';
import { createListenedAudio } from './heard-time.ts';

/** Each step: where the recording is, and what the clock says. */
function heardAfter(steps: ([at: number, clock: number] | 'break')[], { speed = 1, duration = 60_000 } = {}) {
  const { sample, discontinuity } = createListenedAudio();
  let heard = 0;
  for (const step of steps) {
    // A break leaves `heard` as it was, and the sample after it answers 0, having none to join. In
    // the row of the same stretch the answers are 0, 1000, 0 and 1000 again, so a row has to end
    // with a sample that joins.
    if (step === 'break') discontinuity();
    else heard = sample({ at: step[0], clock: step[1], playing: true, speed, duration });
  }
  return heard;
}

test.each([
  [
    'what was played',
    1000,
    [
      [0, 0],
      [500, 500],
      [1000, 1000],
    ],
    {},
  ],
  ['the same stretch once', 1000, [[0, 0], [1000, 1000], 'break', [0, 1100], [1000, 2100]], {}],
  ['stretches that lie apart', 1500, [[0, 0], [1000, 1000], 'break', [9000, 1100], [9500, 1600]], {}],
  [
    'two seconds in one at double speed',
    2000,
    [
      [0, 0],
      [2000, 1000],
    ],
    { speed: 2 },
  ],
  [
    'no jump',
    0,
    [
      [0, 0],
      [9000, 1000],
    ],
    {},
  ],
  [
    'nothing while the computer slept',
    0,
    [
      [0, 0],
      [2100, 2100],
    ],
    {},
  ],
  [
    'nothing beyond the end',
    900,
    [
      [0, 0],
      [1000, 1000],
    ],
    { duration: 900 },
  ],
  [
    'nothing of a length that nobody knows',
    0,
    [
      [0, 0],
      [1000, 1000],
    ],
    { duration: 0 },
  ],
] as const)('counts %s', (_, heard, steps, options) => {
  expect(
    heardAfter(
      steps.map((step) => (step === 'break' ? step : [...step])),
      options,
    ),
  ).toBe(heard);
});
