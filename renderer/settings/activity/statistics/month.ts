/*
 * Walks through a month day by day and gathers what the calendar and the panel show. `daily` gets
 * an entry for each day, used or not, so its index is the day less one; the other figures come
 * from used days alone.
 */
import { type DayStats, isUsed, keyOf } from '../../../../main/library/records/day-stats.ts';
import { isWeekend } from './days.ts';

export interface MonthView {
  /** The days of the month that were used. */
  usedDays: number[];
  /** One for each day of the month. */
  daily: { used: boolean; recordedMs: number }[];
  /**
   * Missing when no used day has recorded time.
   */
  fullest?: { day: number; recordedMs: number };
  totals: {
    recordedMs: number;
    recordings: number;
    voice: number;
    usedDays: number;
    weekendDaysUsed: number;
  };
}

/** `month` counts from 0. */
export function buildMonth(stats: DayStats, year: number, month: number): MonthView {
  const view: MonthView = {
    usedDays: [],
    daily: [],
    totals: { recordedMs: 0, recordings: 0, voice: 0, usedDays: 0, weekendDaysUsed: 0 },
  };
  const { usedDays, daily, totals } = view;
  for (let day = 1; day <= daysIn(year, month); day++) {
    const date = new Date(year, month, day);
    const stat = stats.get(keyOf(date));
    const used = isUsed(stat);
    daily.push({ used, recordedMs: stat?.recordedMs ?? 0 });
    // Has to come after the push to `daily`, or unused days would be missing there and later ones
    // would move up.
    if (!stat || !used) continue;
    const { recordedMs, recordings, voice } = stat;
    usedDays.push(day);
    totals.usedDays++;
    totals.recordedMs += recordedMs;
    totals.recordings += recordings;
    totals.voice += voice;
    if (isWeekend(date)) totals.weekendDaysUsed++;
    // Strictly more, so of two equal days the earlier one stays.
    if (recordedMs > (view.fullest?.recordedMs ?? 0)) view.fullest = { day, recordedMs };
  }
  return view;
}

export function daysIn(year: number, month: number): number {
  // Day 0 of the next month is the last of this one; for December the date rolls over into
  // January.
  return new Date(year, month + 1, 0).getDate();
}
