import { expect, test } from 'vitest';
import { createTrackMeter, isQuiet, pillLevel } from './track-meter.ts';

test('a level rises at once and falls smoothly', () => {
  const meter = createTrackMeter();
  const levels = [1, 0, 0, 0.1].map((peak) => {
    meter.feed(peak, 0);
    return Number(meter.level.toFixed(3));
  });
  expect(levels).toEqual([1, 0.7, 0.49, 0.667]);
  expect([pillLevel(0.25, 0.1), pillLevel(0.1, 0.625), pillLevel(1, 0)]).toEqual([0, 0.5, 1]);
});

test('a meeting is quiet after a minute in which neither side was heard', () => {
  const [mic, system] = [createTrackMeter(), createTrackMeter()];
  mic.feed(0.0001, 30_000);
  expect([isQuiet(mic, system, 59_999, 59_999), isQuiet(mic, system, 60_000, 60_000)]).toEqual([false, true]);
  system.feed(0.00011, 60_000);
  expect([isQuiet(mic, system, 119_999, 119_999), isQuiet(mic, system, 120_000, 120_000)]).toEqual([
    false,
    true,
  ]);
});
