import { setImmediate as nextRound } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { turnOfOthers } from './turn-of-others.ts';

test('whatever goes on in pieces at the same time does one piece in each round', async () => {
  let pieces = 0;
  const work = async () => {
    for (let piece = 0; piece < 3; piece++) {
      await turnOfOthers();
      pieces += 1;
    }
  };
  const all = Promise.all([work(), work(), work()]);
  const rounds: number[] = [];
  while (pieces < 9) {
    const before = pieces;
    await nextRound();
    rounds.push(pieces - before);
  }
  await all;
  expect(Math.max(...rounds)).toBe(1);
});
