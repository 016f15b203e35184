import type { Schedule } from './schedule.ts';

/** Passes the first value on at once, and of those on its heels only the latest, when so many milliseconds are over. */
export function paced<Value>(
  tell: (value: Value) => void,
  schedule: Schedule,
  milliseconds: number | ((told: Value) => number),
): (value: Value) => void {
  let isResting = false;
  let waiting: { value: Value } | undefined;

  function pass(next: typeof waiting): void {
    waiting = undefined;
    isResting = next !== undefined;
    if (!next) return;
    schedule(() => pass(waiting), typeof milliseconds === 'number' ? milliseconds : milliseconds(next.value));
    tell(next.value);
  }

  return (value) => {
    if (isResting) waiting = { value };
    else pass({ value });
  };
}
