/*
 * Checks how a due day is worded in a detail, in text that leaves the application and in a row,
 * when it counts as overdue, which days are offered as quick choices and how a month is laid out.
 * The calls get a fixed moment or month, so the results don't hang on the day the tests run.
 */
import { expect, test } from 'vitest';
import { dueMeta, dueText, dueValue, monthGrid, quickDays } from './due-day.ts';

/** A Sunday. */
const now = new Date(2026, 0, 4, 23, 30);

// At 23:30 the next day is still "Tomorrow", since calendar days count, not hours. The year 999999
// is beyond what a Date can hold, so that text is shown as it stands, like "whenever".
test.each([
  ['2026-01-04', '15:05', 'Today, 3:05 PM', 'Sun, Jan 4, 3:05 PM', 'Due today'],
  ['2026-01-05', undefined, 'Tomorrow', 'Mon, Jan 5', 'Due tomorrow'],
  ['2027-01-05', undefined, 'Jan 5, 2027', 'Tue, Jan 5, 2027', 'Due Jan 5, 2027'],
  ['2026-01-03', undefined, 'Jan 3', 'Sat, Jan 3', 'Overdue · Jan 3'],
  ['2026-01-05', '9am', 'Tomorrow, 9am', 'Mon, Jan 5, 9am', 'Due tomorrow'],
  ['999999-01-05', undefined, '999999-01-05', '999999-01-05', 'Due 999999-01-05'],
  ['whenever', undefined, 'whenever', 'whenever', 'Due whenever'],
])('says %s at %s in a detail, outside and in a row', (day, time, inDetail, outside, inRow) => {
  expect(dueValue(day, time, now)).toBe(inDetail);
  expect(dueText(day, time, now)).toBe(outside);
  expect(dueMeta(day, now)).toEqual({ text: inRow, overdue: inRow.startsWith('Overdue') });
});

test('what is done is never overdue', () => {
  expect(dueMeta('2026-01-03', now, true)).toEqual({ text: 'Due Jan 3', overdue: false });
});

test('next week begins with the first Monday after today', () => {
  const nextWeek = (date: number) => quickDays(new Date(2026, 0, date))[2]?.day;
  // Sunday the 4th gives (8 - 0) % 7 = 1 day ahead. Monday the 5th gives 0, which becomes 7, so a
  // Monday never offers itself.
  expect([4, 5, 6, 10].map(nextWeek)).toEqual(['2026-01-05', '2026-01-12', '2026-01-12', '2026-01-12']);
  expect(quickDays(now)[1]).toEqual({ label: 'Tomorrow', day: '2026-01-05', hint: 'Mon' });
});

test("a month's first day stands under its weekday", () => {
  // Months count from 0, so this is February of a leap year. It begins on a Thursday, hence four
  // empty cells.
  const grid = monthGrid(2024, 1);
  expect(grid.slice(0, 5)).toEqual([undefined, undefined, undefined, undefined, 1]);
  expect(grid.at(-1)).toBe(29);
});
