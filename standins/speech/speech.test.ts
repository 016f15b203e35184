import { expect, test } from 'vitest';
import { createEar, hearAll, NOT_UNDERSTOOD, sentenceOf } from './ear.ts';
import { fromPcm16, toPcm16 } from './pcm.ts';
import { speak } from './voice.ts';

const SENTENCE = 'Hello, all: Ärger 会議 at 11.';
const RATE = 16_000;
/**
 * A tenth of a second, or one and two thirds letters, so most frame borders cut through a letter.
 */
const FRAME_BYTES = 3200;

function framesOf(text: string): Uint8Array[] {
  const bytes = toPcm16(speak(text, { sampleRate: RATE }));
  const count = Math.ceil(bytes.length / FRAME_BYTES);
  return Array.from({ length: count }, (_, at) => bytes.slice(at * FRAME_BYTES, (at + 1) * FRAME_BYTES));
}

/**
 * The rate is only what the ear is told; the frames keep the samples they were spoken with.
 */
function heardIn(frames: Uint8Array[], rate = RATE): string {
  const ear = createEar(rate);
  for (const frame of frames) ear.hear(fromPcm16(frame));
  return sentenceOf(ear.finish());
}

test('words come back with their times and speakers, at another rate and through noise', () => {
  // Just over half a second at 48 kHz. The count is no multiple of three, so the first letter does
  // not begin on a sample that the thinning keeps.
  const silence = Array(24_011).fill(0);
  const sound = [
    ...silence,
    ...speak('Good morning', { sampleRate: 48_000 }),
    ...speak('Hi', { sampleRate: 48_000, speaker: 2 }),
  ];
  const resampled = sound
    .filter((_, at) => at % 3 === 0)
    .map((sample, at) => sample + Math.sin(at ** 2) / 500);

  // Each letter lasts 0.06 s: "Good" takes 0.24 s from 0.5, then its space puts "morning" at 0.8.
  expect(hearAll(Float32Array.from(resampled), RATE)).toEqual([
    { text: 'Good', start: expect.closeTo(0.5, 1), end: expect.closeTo(0.74, 1), speaker: 0 },
    { text: 'morning', start: expect.closeTo(0.8, 1), end: expect.closeTo(1.22, 1), speaker: 0 },
    { text: 'Hi', start: expect.closeTo(1.28, 1), end: expect.closeTo(1.4, 1), speaker: 2 },
  ]);
});

test('frames in their order give the sentence, also with silence between them', () => {
  expect(heardIn(framesOf(SENTENCE))).toBe(SENTENCE);
  // 640 zero bytes are 20 ms of silence, which also falls inside letters.
  expect(heardIn(framesOf(SENTENCE).flatMap((frame) => [frame, new Uint8Array(640)]))).toBe(SENTENCE);
});

test.each<[string, (frames: Uint8Array[]) => string]>([
  ['a lost frame', (frames) => heardIn(frames.toSpliced(4, 1))],
  ['a doubled frame', (frames) => heardIn(frames.toSpliced(4, 0, ...frames.slice(4, 5)))],
  ['swapped frames', (frames) => heardIn(frames.toSpliced(4, 2, ...frames.slice(4, 6).reverse()))],
  ['a wrong rate', (frames) => heardIn(frames, 24_000)],
  ['a wrong byte order', (frames) => heardIn(frames.map((frame) => Buffer.from(frame).swap16()))],
])('%s gives another sentence', (_name, hear) => {
  expect(hear(framesOf(SENTENCE))).not.toBe(SENTENCE);
});

test('of any other voice it says once that it heard one, and of silence nothing', () => {
  // A sawtooth of about 137 Hz, whose many overtones form no chord of the voice.
  const vowel = Float32Array.from({ length: RATE }, (_, at) => ((at % 117) / 117 - 0.5) / 4);
  expect(sentenceOf(hearAll(vowel, RATE))).toBe(NOT_UNDERSTOOD);
  expect(hearAll(new Float32Array(RATE), RATE)).toEqual([]);
});
