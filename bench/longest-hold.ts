import { readFileSync } from 'node:fs';

/**
 * The longest time for which nothing else got its turn while the work went on. In milliseconds of this thread's own,
 * where the system tells them: others may slow the machine down.
 */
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

function worked(): number {
  if (process.platform !== 'linux') return performance.now();
  const [nanoseconds] = readFileSync('/proc/thread-self/schedstat', 'utf8').split(' ');
  return Number(nanoseconds) / 1e6;
}
