import { expect, test } from 'vitest';
import { createMonoFramer, createPcmQueue, downsampleTo16k, toPcm16 } from './pcm.ts';

test.each([
  [48_000, [0, 0.25, 0.5, 1, 1, 1, 0.5], [0.25, 1]],
  [40_000, [0, 1, 0.25, 0.25, 0.25], [0.5, 0.25]],
  [16_000, [0.5, -0.5], [0.5, -0.5]],
])('from %i Hz each sample is the mean of those it stands for', (rate, input, output) => {
  expect([...downsampleTo16k(Float32Array.from(input), rate)]).toEqual(output);
});

test('samples are clamped and cut toward zero', () => {
  expect([...toPcm16(Float32Array.of(-2, -0.5, -0.00001, 0.5, 2))]).toEqual([
    -32_768, -16_384, 0, 16_383, 32_767,
  ]);
});

test('a frame carries over from block to block, and knows when it ended', () => {
  const frames: unknown[] = [];
  const framer = createMonoFramer(3, (frame, end) => frames.push([[...frame], Math.round(end * 16_000)]));
  framer.push(Float32Array.of(1, 0), 2 / 16_000);
  framer.push(Float32Array.of(-1, 0, 0, 1, 1), 7 / 16_000);
  expect(frames).toEqual([
    [[32_767, 0, -32_768], 3],
    [[0, 0, 32_767], 6],
  ]);
});

test('the queue keeps the newest sound, and gives silence past it', () => {
  const queue = createPcmQueue(4);
  for (const frame of [[1], [2, 3, 4], [5, 6]]) queue.push(Int16Array.from(frame));
  const pull = () => {
    const block = new Float32Array(3).fill(1);
    queue.pull(block);
    return [...block].map((sample) => sample * 32_768);
  };
  expect([...pull(), ...pull()]).toEqual([3, 4, 5, 6, 0, 0]);
});
