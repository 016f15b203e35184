/** How the pill's bars follow the meeting's sound: quickly up, slowly down, and each with a quiver of its own. */
import { within } from '../../../main/base/values/within.ts';

export const PILL_BARS = 9;
const PILL_WIDTHS = { min: 3, max: 12 };
const JITTER = { min: 0.7, max: 1 };
const ATTACK_S = 0.05;
const RELEASE_S = 0.2;
const LONGEST_STEP_S = 0.25;
const SILENT = 0.002;

export interface LevelFrame {
  level: number;
  jitter: readonly number[];
}

export function createLiveLevel(random: () => number) {
  let target = 0;
  let level = 0;
  let jitter = Array.from({ length: PILL_BARS }, () => 1);
  let last: number | undefined;

  const quivered = (old: number) => old + (JITTER.min + (JITTER.max - JITTER.min) * random() - old) / 2;

  return {
    set(heard: number): void {
      target = within(0, heard, 1);
    },
    frame(seconds: number, reducedMotion: boolean): LevelFrame {
      if (last !== undefined && seconds > last) {
        level = eased(level, target, Math.min(seconds - last, LONGEST_STEP_S));
        if (target === 0 && level < SILENT) level = 0;
        if (level > 0 && !reducedMotion) jitter = jitter.map(quivered);
      }
      last = Math.max(last ?? seconds, seconds);
      return { level, jitter };
    },
  };
}

function eased(current: number, target: number, seconds: number): number {
  return current + (target - current) * (1 - Math.exp(-seconds / (target > current ? ATTACK_S : RELEASE_S)));
}

/** A bell curve: the middle bar is the longest. */
function envelope(bar: number): number {
  const distance = (bar - (PILL_BARS - 1) / 2) / (0.27 * PILL_BARS);
  return Math.exp(-(distance ** 2) / 2);
}

/** How wide the bars of a level are, in pixels. */
export function barWidths({ level, jitter }: LevelFrame): number[] {
  const { min, max } = PILL_WIDTHS;
  return jitter.map((quiver, bar) => min + (max - min) * level * envelope(bar) * quiver);
}
