import type { Schedule, Scheduled } from './schedule.ts';

/** Runs a callback again and again, every so many milliseconds, until it is cancelled. */
export function repeat(schedule: Schedule, callback: () => void, milliseconds: number): Scheduled {
  let next = schedule(run, milliseconds);

  function run(): void {
    next = schedule(run, milliseconds);
    callback();
  }

  return { cancel: () => next.cancel() };
}
