import { PassThrough } from 'node:stream';
import { readLines } from '../main/base/read-lines.ts';
import { parseHelperMessage } from '../main/meetings/helper/helper-messages.ts';
import type { Benchmark } from './benchmark.ts';

/** Ten frames a second from each of two sources. */
const FRAMES_AN_HOUR = 72_000;
const FRAME = {
  type: 'pcm',
  meetingId: 'm',
  source: 'mic',
  t: 1,
  data: Buffer.alloc(3200, 7).toString('base64'),
};
const LINE = Buffer.from(`${JSON.stringify(FRAME)}\n`);

function fastest(take: (line: Buffer) => unknown): number {
  const times = Array.from({ length: 3 }, () => {
    const begun = performance.now();
    for (let frame = 0; frame < FRAMES_AN_HOUR; frame++) take(LINE);
    return performance.now() - begun;
  });
  return Math.min(...times);
}

export const benchmarks: Benchmark[] = [
  {
    name: 'reading and checking an hour of the macOS helper’s sound, to parsing its JSON alone',
    limit: 2.5,
    run() {
      const output = new PassThrough();
      let frames = 0;
      readLines(output, (line) => {
        if (parseHelperMessage(JSON.parse(line))?.type === 'pcm') frames++;
      });
      const ratio =
        fastest((line) => output.emit('data', line)) / fastest((line) => JSON.parse(line.toString()));
      if (frames !== 3 * FRAMES_AN_HOUR) throw new Error(`Only ${frames} frames were read.`);
      return ratio;
    },
  },
];
