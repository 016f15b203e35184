/** The level meter's bars as springs, which follow the voice without trembling. Lengths are pixels, times seconds. */
import { within } from '../../../main/base/values/within.ts';

export const LEVEL_BARS = 9;
const BAR_MIN = 2.5;
const BAR_MAX = 13;
const STIFFNESS = 380;
const DAMPING = 26;
/** A longer step, after a frame that came late, would throw the springs about. */
const LONGEST_STEP = 0.05;

export interface Spring {
  length: number;
  velocity: number;
}

export function restingSprings(): Spring[] {
  return Array.from({ length: LEVEL_BARS }, () => ({ length: BAR_MIN, velocity: 0 }));
}

/** Longest in the middle, and each with a sway of its own so that a steady tone looks alive. */
export function targetHeights(level: number, time: number): number[] {
  const loud = within(0, level, 1) ** 0.8;
  const middle = (LEVEL_BARS - 1) / 2;
  return Array.from({ length: LEVEL_BARS }, (_, bar) => {
    const envelope = 0.2 + 0.8 * Math.cos((((bar - middle) / middle) * Math.PI) / 2) ** 2;
    const life = 0.8 + 0.2 * Math.sin(11 * time + 1.7 * bar);
    return BAR_MIN + (BAR_MAX - BAR_MIN) * loud * envelope * life;
  });
}

export function stepSprings(springs: Spring[], targets: number[], passed: number): Spring[] {
  const step = within(0, passed, LONGEST_STEP);
  return springs.map(({ length, velocity: before }, bar) => {
    const pull = ((targets[bar] ?? BAR_MIN) - length) * STIFFNESS;
    const velocity = before + (pull - before * DAMPING) * step;
    return { length: within(BAR_MIN, length + velocity * step, BAR_MAX), velocity };
  });
}
