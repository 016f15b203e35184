import type { Now, Schedule } from './schedule.ts';

export interface HandClock {
  now: Now;
  schedule: Schedule;
  /** Lets time go by, with everything that was scheduled for it. */
  pass: (milliseconds: number) => void;
  /** How long until the next thing that was scheduled. */
  untilNext: () => number | undefined;
}

/** A clock that stands still until a test moves it on. */
export function createHandClock(): HandClock {
  let time = Date.parse('2026-10-05T09:00:00Z');
  let timers: { due: number; callback: () => void }[] = [];

  return {
    now: () => time,
    schedule(callback, milliseconds) {
      const timer = { due: time + milliseconds, callback };
      timers.push(timer);
      return {
        cancel() {
          timers = timers.filter((each) => each !== timer);
        },
      };
    },
    pass(milliseconds) {
      const end = time + milliseconds;
      for (;;) {
        timers.sort((one, other) => one.due - other.due);
        const [next] = timers;
        if (!next || next.due > end) break;
        timers.shift();
        time = next.due;
        next.callback();
      }
      time = end;
    },
    untilNext: () => (timers.length > 0 ? Math.min(...timers.map(({ due }) => due)) - time : undefined),
  };
}
