/*
 * Checks the wording of moments, ages, durations and sizes, mostly at the values where one wording
 * gives way to the next. Moments are built in local time and compared with a fixed one, so the
 * results hold in whatever zone the machine is in. Two tests set a zone of their own and put the
 * old one back at their end.
 */
import { expect, test, vi } from 'vitest';
import { clockAt } from '../../../main/live/notes-merge.ts';
import { dayOfWeek, monthDayClock, weekday } from './date-fields.ts';
import {
  formatAgo,
  formatBytes,
  formatDayLabel,
  formatDuration,
  formatListTime,
  formatRunTime,
  formatShortAgo,
  formatUntil,
  formatWorkedFor,
  pausedLine,
} from './time.ts';

const SECOND = 1000;
const HOUR = 3600 * SECOND;

// The three round differently. 59,500 ms is 0.99 minutes, which rounds to 1 min; the run time
// drops the fraction and stays at 59s; the worked time rounds to 60 seconds and says 1m.
test.each([
  [-1, '', '0s', '0s'],
  [29_999, 'Under 1 min', '29s', '30s'],
  [30_000, '1 min', '30s', '30s'],
  [59_500, '1 min', '59s', '1m'],
  [3_570_000, '1 h', '59m', '59m 30s'],
  [3_660_000, '1 h 1 min', '1h 1m', '61m'],
  [7_200_000, '2 h', '2h', '120m'],
])('%d ms read "%s" in words', (ms, duration, runTime, workedFor) => {
  expect(formatDuration(ms)).toBe(duration);
  expect(formatRunTime(ms)).toBe(runTime);
  expect(formatWorkedFor(ms)).toBe(workedFor);
});

/** Thirty seconds into Tuesday, 6 January 2026. */
const now = new Date(2026, 0, 6, 0, 0, 30);
const at = (...moment: [number, number, number, number?, number?]) => new Date(...moment).toISOString();

// Six days back is the last that a list tells by weekday. A week before this Tuesday is a Tuesday
// again, so its name would be ambiguous.
test.each([
  ['this very day', at(2026, 0, 6), '12:00 AM', 'Today'],
  ['half a minute before it', at(2026, 0, 5, 23, 59), 'Mon', 'Yesterday'],
  ['six days before', at(2025, 11, 31), 'Wed', 'Wed, Dec 31'],
  ['a week before', at(2025, 11, 30), 'Dec 30', 'Tue, Dec 30'],
  ['the next day', at(2026, 0, 7), 'Jan 7', 'Wed, Jan 7'],
  ['no moment at all', 'soon', '', ''],
])('tells %s in a list and above a day', (_, time, inList, aboveDay) => {
  expect(formatListTime(time, now)).toBe(inList);
  expect(formatDayLabel(time, now)).toBe(aboveDay);
});

test('days are counted on the calendar, also where one has 23 hours', () => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  expect(formatDayLabel(at(2026, 2, 28, 12), new Date(2026, 2, 29, 12))).toBe('Yesterday');
  // The two midnights are 167 hours apart, or 6.96 days. Rounding makes that 7, so the list shows
  // the date; cutting it off would give 6 and the weekday.
  expect(formatListTime(at(2026, 2, 23, 1), new Date(2026, 2, 30, 0, 30))).toBe('Mar 23');
  // Later tests compare with a moment made in the machine's own zone, so that zone must be back
  // before they run.
  vi.unstubAllEnvs();
});

test('who flies from Berlin to Tokyo reads the times of Tokyo in the same window', () => {
  const landing = '2026-03-15T21:30:00Z';
  // The zone changes after the modules have loaded, so a formatter that kept its first zone would
  // fail here. The last clock is one minute on from the landing.
  const shown = (zone: string) => {
    vi.stubEnv('TZ', zone);
    return [monthDayClock(new Date(landing)), weekday(dayOfWeek(0)), clockAt(landing, 60_000, 'en-US')];
  };
  expect(shown('Europe/Berlin')).toEqual(['Mar 15, 10:30 PM', 'Sun', '10:31 PM']);
  expect(shown('Asia/Tokyo')).toEqual(['Mar 16, 6:30 AM', 'Sun', '6:31 AM']);
  expect(shown('America/New_York')).toEqual(['Mar 15, 5:30 PM', 'Sun', '5:31 PM']);
  vi.unstubAllEnvs();
});

test('an age is told in minutes, hours, or by its day', () => {
  const noon = new Date(2026, 0, 6, 12).getTime();
  const ago = (hours: number) => formatShortAgo(noon - hours * HOUR, noon);
  // 1.5 hours are 90 minutes and round up to 2h. From 1440 minutes on the calendar decides: 25
  // hours before noon is 11:00 on the day before. A moment still ahead counts as one minute.
  expect([-3, 0, 0.5, 1.5, 23, 25, 72].map(ago)).toEqual([
    '1m',
    '1m',
    '30m',
    '2h',
    '23h',
    'Yesterday',
    'Jan 3',
  ]);
});

// The unit is chosen by seconds before rounding, so 3599 seconds are still told in minutes, as 60.
// Moments ahead stay in minutes however far off they are.
test.each([
  [-20, 'this minute'],
  [-3599, '60 minutes ago'],
  [-3600, '1 hour ago'],
  [-36 * 3600, 'yesterday'],
  [7200, 'in 120 minutes'],
])('%d seconds from now are "%s"', (seconds, words) => {
  expect(formatAgo(new Date(now.getTime() + seconds * SECOND).toISOString(), now.getTime())).toBe(words);
});

test('a pause names its end while that is ahead', () => {
  const line = (reset?: string | number) => pausedLine(reset, now.getTime()).text;
  expect(line(at(2026, 0, 6, 15, 5))).toBe('Paused until 3:05 PM');
  expect(line(new Date(2026, 0, 7, 15, 5).getTime())).toBe('Paused until Wed 3:05 PM');
  expect([line(), line('soon'), line(at(2026, 0, 5))]).toEqual(['Paused', 'Paused', 'Paused']);
  expect(formatUntil(Number.NaN)).toBe('');
});

test.each([
  [undefined, ''],
  [1023, '1023 B'],
  [1536, '2 KB'],
  [1_048_575, '1024 KB'],
  [1_310_720, '1.3 MB'],
  [1_073_741_824, '1.0 GB'],
])('%d bytes are "%s"', (size, words) => {
  // 1,048,575 is one byte short of a megabyte, so it rounds to 1024 KB rather than moving up a
  // unit.
  expect(formatBytes(size)).toBe(words);
});
