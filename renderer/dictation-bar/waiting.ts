/** Waiting on the page: for time to go by, while something holds, or not at all. */
import { useEffect, useState } from 'react';
import { repeat } from '../../main/base/repeat.ts';
import { schedule } from '../../main/base/schedule.ts';

/** Leaves a request to itself, whose failure changes nothing on the page. The core has logged it. */
export function unanswered(request: Promise<unknown>): void {
  request.catch(() => {});
}

/** Keeps something running for as long as it is told that a condition holds. `begin` answers what ends it. */
export function whileHolding(begin: () => () => void): (holds: boolean) => void {
  let end: (() => void) | undefined;
  return (holds) => {
    if (holds) end ??= begin();
    else {
      end?.();
      end = undefined;
    }
  };
}

/** Whether a component has been there for so long. */
export function useAfter(milliseconds: number): boolean {
  const [hasPassed, setHasPassed] = useState(false);
  useEffect(() => schedule(() => setHasPassed(true), milliseconds).cancel, [milliseconds]);
  return hasPassed;
}

/** Something read off the clock again and again. Only another reading draws anything. */
export function useClockReading<Reading>(read: (now: number) => Reading, everyMs: number): Reading {
  const reading = read(Date.now());
  const [, drawAgain] = useState({});
  useEffect(
    () => repeat(schedule, () => read(Date.now()) !== reading && drawAgain({}), everyMs).cancel,
    [read, reading, everyMs],
  );
  return reading;
}

export const secondsUntil = (moment: number, now: number) => Math.max(0, Math.ceil((moment - now) / 1000));
