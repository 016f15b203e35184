import { existsSync, readFileSync } from 'node:fs';
import { performance } from 'node:perf_hooks';

const PROCESSOR_TIME = '/proc/thread-self/schedstat';

/** Milliseconds of this thread's work. Where the system tells, the time in which other programs had its processor is none. */
export const worked = existsSync(PROCESSOR_TIME)
  ? () => Number.parseInt(readFileSync(PROCESSOR_TIME, 'latin1'), 10) / 1e6
  : () => performance.now();

/** The longest time for which nothing else got its turn while the work went on. */
export async function longestHold(work: Promise<unknown>): Promise<number> {
  let longest = 0;
  let last = worked();
  let done = false;
  const ended = work.finally(() => {
    done = true;
  });
  while (!done) {
    await new Promise((resolve) => setImmediate(resolve));
    const now = worked();
    longest = Math.max(longest, now - last);
    last = now;
  }
  await ended;
  return longest;
}
