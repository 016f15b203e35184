import type { Now } from '../base/schedule.ts';

/**
 * Gives the time as a text, each later than the one before, so that what was used in one instant has an order. It is
 * also later than every stamp that is `held`: some may come from a time when the clock was ahead, and what is used now
 * would pass for the oldest.
 */
export function createUseStamps(now: Now): (held?: Iterable<{ used: string }>) => string {
  let last = 0;
  return (held = []) => {
    for (const { used } of held) last = Math.max(last, Date.parse(used) || 0);
    last = Math.max(now(), last + 1);
    return new Date(last).toISOString();
  };
}
