/**
 * Moments, durations and sizes as every screen says them. Moments come as the library's records carry them: a text
 * that names none gives an empty one.
 */
import { instantOf } from '../../../main/base/values/instants.ts';
import { language, t } from '../translator.ts';
import {
  monthDay,
  monthDayYear,
  systemClock,
  weekday,
  weekdayMonthDay,
  weekdayMonthDayYear,
} from './date-fields.ts';

export const DAY_MS = 86_400_000;
const DAYS_OF_A_WEEK = 7;

export function startOfDay(date: Date): number {
  return new Date(date.getFullYear(), date.getMonth(), date.getDate()).getTime();
}

/** Rounded, since a day may have 23 or 25 hours. */
export function calendarDaysBetween(from: Date, to: Date): number {
  return Math.round((startOfDay(to) - startOfDay(from)) / DAY_MS);
}

/** A time in a row of a list: the time of today, the weekday of the last days, the date of any other. */
export function formatListTime(time: string | undefined, now = new Date()): string {
  const instant = instantOf(time);
  if (instant === undefined) return '';
  const daysAgo = calendarDaysBetween(new Date(instant), now);
  if (daysAgo === 0) return systemClock(instant);
  return daysAgo > 0 && daysAgo < DAYS_OF_A_WEEK ? weekday(instant) : monthDay(instant);
}

/** Above everything that belongs to one day. */
export function formatDayLabel(time: string | undefined, now = new Date()): string {
  const instant = instantOf(time);
  if (instant === undefined) return '';
  const daysAgo = calendarDaysBetween(new Date(instant), now);
  if (daysAgo === 0) return t('time.today');
  return daysAgo === 1 ? t('time.yesterday') : weekdayMonthDay(instant);
}

/** A day in a text that leaves the application. The year stands where it isn't this one. */
export function formatDay(day: Date | number, now = new Date()): string {
  const isThisYear = new Date(day).getFullYear() === now.getFullYear();
  return isThisYear ? weekdayMonthDay(day) : weekdayMonthDayYear(day);
}

export function formatTime(time: string | undefined): string {
  const instant = instantOf(time);
  return instant === undefined ? '' : systemClock(instant);
}

export function formatDate(time: string | undefined): string {
  const instant = instantOf(time);
  return instant === undefined ? '' : monthDayYear(instant);
}

/** When something ends: its time, and its weekday when that isn't today. */
export function formatUntil(instant: number, now = Date.now()): string {
  const end = new Date(instant);
  if (Number.isNaN(end.getTime())) return '';
  const clock = systemClock(end);
  return calendarDaysBetween(new Date(now), end) === 0 ? clock : `${weekday(end)} ${clock}`;
}

/** What an agent's card says while its usage limit holds it. */
export function pausedLine(reset?: string | number, now = Date.now()): { text: string; detail: string } {
  const end = typeof reset === 'string' ? instantOf(reset) : reset;
  const isAhead = end !== undefined && end > now;
  const time = isAhead && formatUntil(end, now);
  const text = time ? t('settings.meetings.paused-until', { time }) : t('agents.paused');
  return { text, detail: t('agent.limit.usage') };
}

/** How long ago something was, in words. */
export function formatAgo(time: string | undefined, now = Date.now()): string {
  const instant = instantOf(time);
  if (instant === undefined) return '';
  const words = new Intl.RelativeTimeFormat(language, { numeric: 'auto' });
  const seconds = Math.round((instant - now) / 1000);
  if (seconds > -3600) return words.format(Math.round(seconds / 60), 'minute');
  if (seconds > -86_400) return words.format(Math.round(seconds / 3600), 'hour');
  return words.format(Math.round(seconds / 86_400), 'day');
}

/** How old something is, in as few letters as a row has room for. */
export function formatShortAgo(instant: number, now = Date.now()): string {
  const minutes = Math.max(1, Math.round((now - instant) / 60_000));
  if (minutes < 60) return t('time.minutes-short', { minutes });
  if (minutes < 1440) return t('time.hours-short', { hours: Math.round(minutes / 60) });
  return calendarDaysBetween(new Date(instant), new Date(now)) === 1
    ? t('time.yesterday')
    : monthDay(instant);
}

/** How long something took, in words. */
export function formatDuration(ms = 0): string {
  if (ms <= 0) return '';
  const minutes = Math.round(ms / 60_000);
  if (minutes < 1) return t('time.under-minute');
  if (minutes < 60) return t('time.minutes', { minutes });
  const hours = Math.floor(minutes / 60);
  const rest = minutes % 60;
  return rest === 0 ? t('time.hours', { hours }) : t('time.hours-minutes', { hours, minutes: rest });
}

/** How long something has been running, in as few letters as a row has room for. */
export function formatRunTime(ms: number): string {
  const seconds = Math.max(0, Math.floor(ms / 1000));
  const hours = Math.floor(seconds / 3600);
  const minutes = Math.floor((seconds % 3600) / 60);
  if (seconds < 60) return t('time.seconds-short', { seconds });
  const parts = [
    ...(hours > 0 ? [t('time.hours-short', { hours })] : []),
    ...(minutes > 0 ? [t('time.minutes-short', { minutes })] : []),
  ];
  return parts.join(' ');
}

/** How long finished work took. It is never told in hours. */
export function formatWorkedFor(ms: number): string {
  const all = Math.max(0, Math.round(ms / 1000));
  const minutes = Math.floor(all / 60);
  const seconds = all % 60;
  if (minutes === 0) return t('time.seconds-short', { seconds });
  return seconds === 0
    ? t('time.minutes-short', { minutes })
    : t('time.minutes-seconds-short', { minutes, seconds });
}

const KIB = 1024;
const MIB = KIB * KIB;
const GIB = KIB * MIB;

export function formatBytes(size: number | undefined): string {
  if (size === undefined) return '';
  if (size < KIB) return `${size} B`;
  if (size < MIB) return `${Math.round(size / KIB)} KB`;
  return size < GIB ? `${(size / MIB).toFixed(1)} MB` : `${(size / GIB).toFixed(1)} GB`;
}
