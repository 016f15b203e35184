/** How loud each side of a meeting is, and the one level that the pill shows of both. */
import { within } from '../../../base/values/within.ts';

/** -80 dBFS. */
const SILENCE_PEAK = 0.0001;
const NOISE_FLOOR = 0.25;
const QUIET_FADE_MS = 60_000;
/** The meter's scale reaches from so many decibels below full scale up to it. */
const RANGE_DB = 60;

export interface TrackMeter {
  feed: (peak: number, at: number) => void;
  readonly level: number;
  /** In milliseconds; none before the first sound. */
  sinceSound: (now: number) => number | undefined;
}

/** It rises at once, and falls smoothly. */
export function createTrackMeter(): TrackMeter {
  let level = 0;
  let soundAt: number | undefined;
  return {
    feed(peak, at) {
      if (peak > SILENCE_PEAK) soundAt = at;
      const heard = within(0, (20 * Math.log10(Math.max(peak, 0.000001)) + RANGE_DB) / RANGE_DB, 1);
      level = heard > level ? heard : level * 0.7 + heard * 0.3;
    },
    get level() {
      return level;
    },
    sinceSound: (now) => (soundAt === undefined ? undefined : now - soundAt),
  };
}

export function pillLevel(mic: number, system: number): number {
  return within(0, (Math.max(mic, system) - NOISE_FLOOR) / (1 - NOISE_FLOOR), 1);
}

export function isQuiet(mic: TrackMeter, system: TrackMeter, capturedMs: number, now: number): boolean {
  return [mic, system].every((meter) => (meter.sinceSound(now) ?? capturedMs) >= QUIET_FADE_MS);
}
