/*
 * Checks the mixer from outside: first the flags and the clipped sum of a single frame, then how
 * long a frame waits for its other stream and which late samples are reported.
 */
import { expect, test } from 'vitest';
import { createLiveMixer, type MixedFrame } from './mixer.ts';

const level = (value: number, samples = 1600) => new Uint8Array(new Int16Array(samples).fill(value).buffer);

function mixer() {
  const frames: MixedFrame[] = [];
  return { frames, ...createLiveMixer((frame) => frames.push(frame)) };
}

// The levels sit close to the thresholds: a microphone at 4000 is below half of the call's 9000
// and so counts as its echo, and 183 / 32,768 is about 0.00558, just under the speech peak of
// 0.0056.
test.each([
  ['the microphone alone', 1000, 0, 1000, [true, false, false]],
  ['the call’s echo', 4000, 9000, 13_000, [false, true, true]],
  ['both, too loud', -30_000, -30_000, -32_767, [true, true, true]],
  ['a murmur', 183, 4, 187, [false, true, false]],
])('%s', (_name, mic, system, sum, judged) => {
  const { frames, push, flush } = mixer();
  push('mic', 12, level(mic));
  push('system', 12, level(system));
  flush();
  expect(frames.map((frame) => [frame.micActive, frame.systemHeard, frame.systemSpeech])).toEqual([judged]);
  expect(Buffer.from(frames[0]?.pcm ?? []).readInt16LE(3198)).toBe(sum);
});

test('a frame waits 300 ms for the other stream, and speech that misses it is told', () => {
  const { frames, push, flush } = mixer();
  push('mic', 12, level(0, 4800));
  expect(frames).toEqual([]);
  push('mic', 12.3, level(0));
  expect(frames.map(({ ms }) => ms)).toEqual([0]);
  expect([push('system', 12, level(100)), push('system', 12, level(1000))]).toEqual([false, true]);
  push('mic', 12.6, level(0, 400));
  flush();
  expect(frames.map(({ ms }) => ms)).toEqual([0, 100, 200, 300, 400, 500, 600]);
  // 12.5 s lies in frame 5, which the flush handed out early, so speech for it isn't told as late.
  expect(push('system', 12.5, level(1000))).toBe(false);
});
