import type { ActivityCapture } from './activity-capture.ts';

/** What the user put into words on one day. */
export interface DayStat {
  recordings: number;
  voice: number;
  typed: number;
  dictations: number;
  /** Recordings in which somebody speaks. */
  ideas: number;
  recordedMs: number;
}

/** By the key of the day. A day without anything isn't there. */
export type DayStats = ReadonlyMap<number, DayStat>;

/** A day as a number: 20250305. Keys compare as their days do. */
export function keyOf(date: Date): number {
  return date.getFullYear() * 10_000 + (date.getMonth() + 1) * 100 + date.getDate();
}

export function dayStatsOf(captures: readonly ActivityCapture[]): DayStats {
  const days = new Map<number, DayStat>();
  for (const { startMs, durationMs, kind, noSpeech } of captures) {
    const key = keyOf(new Date(startMs));
    const day = days.get(key) ?? {
      recordings: 0,
      voice: 0,
      typed: 0,
      dictations: 0,
      ideas: 0,
      recordedMs: 0,
    };
    days.set(key, day);
    if (kind === 'voice') day.voice++;
    else if (kind === 'typed') day.typed++;
    else if (kind === 'dictation') day.dictations++;
    else {
      day.recordings++;
      day.recordedMs += durationMs;
      if (!noSpeech) day.ideas++;
    }
  }
  return days;
}

/** Something was said. Typing alone doesn't count. */
export function isUsed(day: DayStat | undefined): boolean {
  return day !== undefined && day.recordings + day.voice + day.dictations > 0;
}
