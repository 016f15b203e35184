/** The day a to-do is due, as it is stored ("2026-03-01", and "09:30" for the time) and as screens say it. */
import { t } from '../translator.ts';
import {
  monthDay as monthAndDay,
  monthDayYear,
  plainClock,
  weekday,
  weekdayMonthDay,
} from './date-fields.ts';
import { calendarDaysBetween, formatDay } from './time.ts';

export function dayOf(date: Date): string {
  const twoDigits = (value: number) => String(value).padStart(2, '0');
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
}

/** The midnight that the day begins with; none for a text that names no day. */
export function dateOf(day: string): Date | undefined {
  const [year, month, date] = day.split('-').map(Number);
  const midnight = year && month && date ? new Date(year, month - 1, date) : undefined;
  return midnight && !Number.isNaN(midnight.getTime()) ? midnight : undefined;
}

/** How many days ahead the day is; below zero once it is past. */
export function daysApart(day: string, now = new Date()): number | undefined {
  const date = dateOf(day);
  return date && calendarDaysBetween(now, date);
}

export function monthDay(day: string, now = new Date()): string {
  const date = dateOf(day);
  if (!date) return day;
  return date.getFullYear() === now.getFullYear() ? monthAndDay(date) : monthDayYear(date);
}

/** Other programs write times such as "9am": those are shown as they stand. */
export function timeLabel(time: string): string {
  const [hour = 0, minute = 0] = time.split(':').map(Number);
  return plainClock(new Date(2026, 0, 1, hour, minute)) || time;
}

function withTime(day: string, time: string | undefined): string {
  return time ? t('todos.day-at', { day, time: timeLabel(time) }) : day;
}

/** A due day in a text that leaves the application: nothing in it changes its meaning tomorrow. */
export function dueText(day: string, time?: string, now = new Date()): string {
  const date = dateOf(day);
  return date ? withTime(formatDay(date, now), time) : day;
}

/** Beside the word "Due". */
export function dueValue(day: string, time?: string, now = new Date()): string {
  const ahead = daysApart(day, now);
  if (ahead === 0) return withTime(t('todos.today'), time);
  return withTime(ahead === 1 ? t('todos.tomorrow') : monthDay(day, now), time);
}

/** A due day in a to-do's row. */
export function dueMeta(day: string, now = new Date(), done = false): { text: string; overdue: boolean } {
  const ahead = daysApart(day, now);
  const date = monthDay(day, now);
  if (ahead !== undefined && ahead < 0 && !done) return { text: t('todos.overdue', { date }), overdue: true };
  if (ahead === 0) return { text: t('todos.due-today'), overdue: false };
  return { text: ahead === 1 ? t('todos.due-tomorrow') : t('todos.due-on', { date }), overdue: false };
}

export interface QuickDay {
  label: string;
  day: string;
  hint: string;
}

/** The days that are chosen most: today, tomorrow and the next Monday. */
export function quickDays(now = new Date()): QuickDay[] {
  const inDays = (days: number) => new Date(now.getFullYear(), now.getMonth(), now.getDate() + days);
  const tomorrow = inDays(1);
  const monday = inDays((8 - now.getDay()) % 7 || 7);
  return [
    { label: t('todos.today'), day: dayOf(now), hint: weekday(now) },
    { label: t('todos.tomorrow'), day: dayOf(tomorrow), hint: weekday(tomorrow) },
    { label: t('todos.next-week'), day: dayOf(monday), hint: weekdayMonthDay(monday) },
  ];
}

/** A month in weeks that begin on Sunday: empty cells up to its first day, then its days. */
export function monthGrid(year: number, month: number): (number | undefined)[] {
  const emptyCells = new Date(year, month, 1).getDay();
  const days = new Date(year, month + 1, 0).getDate();
  return Array.from({ length: emptyCells + days }, (_, cell) =>
    cell < emptyCells ? undefined : cell - emptyCells + 1,
  );
}
