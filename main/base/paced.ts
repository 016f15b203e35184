import type { Schedule } from './schedule.ts';

/**
 * Passes the first value on at once, and of those on its heels only the latest, when so many milliseconds are over.
 * Values with different keys don't wait for each other.
 */
export function paced<Value>(
  tell: (value: Value) => void,
  schedule: Schedule,
  milliseconds: number | ((told: Value) => number),
  keyOf: (value: Value) => unknown = () => undefined,
): (value: Value) => void {
  const resting = new Map<unknown, { waiting?: { value: Value } }>();

  function pass(key: unknown, value: Value): void {
    const rest: { waiting?: { value: Value } } = {};
    resting.set(key, rest);
    const over = () => {
      resting.delete(key);
      if (rest.waiting) pass(key, rest.waiting.value);
    };
    schedule(over, typeof milliseconds === 'number' ? milliseconds : milliseconds(value));
    tell(value);
  }

  return (value) => {
    const key = keyOf(value);
    const rest = resting.get(key);
    if (rest) rest.waiting = { value };
    else pass(key, value);
  };
}
