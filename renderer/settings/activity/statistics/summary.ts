/** What the days say of the user: this week, the last thirty days, the unbroken run, and a moment worth a word. */
import { type DayStats, isUsed, keyOf } from '../../../../main/library/records/day-stats.ts';
import { addDays, dateOfKey, isWeekend, startOfDay, startOfWeek } from './days.ts';

export const RECENT_DAYS = 30;
/**
 * Counts used days, not calendar days: runSince returns nothing below it.
 */
const RUN_LINE_DAYS = 10;
/**
 * momentOf compares these for equality, so a used day that lifts the count from 7 to 8 ends the
 * milestone.
 */
export const LIFETIME_MILESTONES = [7, 30, 100, 365, 1000];
const CARD_ELIGIBLE_WORKDAYS = 3;
const FULLEST_MIN_DAYS = 10;

export interface WeekDay {
  date: Date;
  used: boolean;
  isWeekend: boolean;
  isToday: boolean;
}

export interface RecentDay {
  date: Date;
  used: boolean;
  recordedMs: number;
  isWeekend: boolean;
}

export interface RecentWindow {
  /** The oldest first, today last. */
  days: RecentDay[];
  usedDays: number;
}

export type Moment = { kind: 'milestone'; days: number } | { kind: 'fullest' };

export interface ActivitySummary {
  /** From Monday. */
  week: WeekDay[];
  recent: RecentWindow;
  lifetimeDays: number;
  lifetime: { ideas: number; handed: number; recordedMs: number };
  firstDay?: Date;
  /** There is enough to be worth a card. */
  cardEligible: boolean;
  /** Since when no weekday was left out, if that is long enough to be told. */
  runSince?: Date;
  moment?: Moment;
}

export function summarizeActivity(stats: DayStats, nowMs: number): ActivitySummary {
  const today = startOfDay(new Date(nowMs));
  const todayKey = keyOf(today);
  const lifetime = { ideas: 0, handed: 0, recordedMs: 0 };
  // Starts at today, so without any used day the walk in runSince still has a lower end.
  let firstKey = todayKey;
  let lifetimeDays = 0;
  let workdays = 0;
  for (const [key, day] of stats) {
    // Days keyed after today stay out of the totals as well as the counts.
    if (key > todayKey) continue;
    lifetime.ideas += day.ideas;
    lifetime.handed += day.voice + day.typed;
    lifetime.recordedMs += day.recordedMs;
    // The sums above come first, so a day that isn't used still adds its ideas, entries and time,
    // but no day count.
    if (!isUsed(day)) continue;
    firstKey = Math.min(firstKey, key);
    lifetimeDays++;
    if (!isWeekend(dateOfKey(key))) workdays++;
  }

  const recent = recentWindow(stats, today);
  return {
    week: weekOf(stats, today),
    recent,
    lifetimeDays,
    lifetime,
    firstDay: lifetimeDays > 0 ? dateOfKey(firstKey) : undefined,
    cardEligible: workdays >= CARD_ELIGIBLE_WORKDAYS,
    runSince: runSince(stats, today, firstKey),
    moment: isUsed(stats.get(todayKey))
      ? momentOf(stats, today, lifetimeDays, recent.usedDays, firstKey)
      : undefined,
  };
}

function weekOf(stats: DayStats, today: Date): WeekDay[] {
  const monday = startOfWeek(today);
  return Array.from({ length: 7 }, (_, place) => {
    const date = addDays(monday, place);
    const key = keyOf(date);
    return {
      date,
      used: isUsed(stats.get(key)),
      isWeekend: isWeekend(date),
      isToday: key === keyOf(today),
    };
  });
}

export function recentWindow(stats: DayStats, today: Date): RecentWindow {
  const days = Array.from({ length: RECENT_DAYS }, (_, place) => {
    // Place 0 is today minus 29, place 29 is today itself.
    const date = addDays(today, place - RECENT_DAYS + 1);
    const day = stats.get(keyOf(date));
    return { date, used: isUsed(day), recordedMs: day?.recordedMs ?? 0, isWeekend: isWeekend(date) };
  });
  return { days, usedDays: days.filter(({ used }) => used).length };
}

/** Back from today. Neither a free weekend nor a today that has only begun breaks it. */
function runSince(stats: DayStats, today: Date, firstKey: number): Date | undefined {
  let days = 0;
  let since: Date | undefined;
  // Ends at the first used day or at the first unused weekday before today. With Monday to Friday
  // used in two weeks and the weekend free, the second Friday gives 10 days, and since is the
  // Monday 11 days earlier. A used weekend day counts too.
  for (let date = today; keyOf(date) >= firstKey; date = addDays(date, -1)) {
    if (isUsed(stats.get(keyOf(date)))) {
      days++;
      since = date;
    } else if (date !== today && !isWeekend(date)) break;
  }
  return days >= RUN_LINE_DAYS ? since : undefined;
}

export function momentOf(
  stats: DayStats,
  today: Date,
  lifetimeDays: number,
  recentUsed: number,
  firstKey: number,
): Moment | undefined {
  // A milestone goes before the fullest window, so the costlier look back is skipped.
  if (LIFETIME_MILESTONES.includes(lifetimeDays)) return { kind: 'milestone', days: lifetimeDays };
  // Some used day must lie before the current window, or there is nothing to compare it with.
  const hasHistory = firstKey < keyOf(addDays(today, 1 - RECENT_DAYS));
  if (recentUsed < FULLEST_MIN_DAYS || !hasHistory) return undefined;
  // Strictly more: equalling an earlier window isn't enough.
  return recentUsed > fullestBefore(stats, today, firstKey) ? { kind: 'fullest' } : undefined;
}

/** The most days that were used in any thirty that ended before today. */
function fullestBefore(stats: DayStats, today: Date, firstKey: number): number {
  const used = (date: Date) => Number(isUsed(stats.get(keyOf(date))));
  let count = 0;
  let fullest = 0;
  for (let end = dateOfKey(firstKey); end < today; end = addDays(end, 1)) {
    // Slides a window of thirty days: the day at its end comes in, the one thirty days before
    // drops out. When end is thirty days after the first used day, that first day leaves the
    // count. Starting from zero is right because nothing before firstKey was used.
    count += used(end) - used(addDays(end, -RECENT_DAYS));
    fullest = Math.max(fullest, count);
  }
  return fullest;
}
