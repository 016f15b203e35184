import type { Now } from '../base/schedule.ts';

/** Gives the time as a text, each later than the one before, so that what was used in one instant has an order. */
export function createUseStamps(now: Now): () => string {
  let last = 0;
  return () => {
    last = Math.max(now(), last + 1);
    return new Date(last).toISOString();
  };
}
