/*
 * Checks the statistics from captures to texts, and the geometry of ring and bars. Most cases
 * describe captures by how many days before a fixed Wednesday they lie, so weekends fall on known
 * places: 3 days ago is a Sunday, 4 a Saturday. Dates are built in local time, as in the code
 * under test.
 */
import { expect, test } from 'vitest';
import type { ActivityCapture } from '../../../../main/library/records/activity-capture.ts';
import { dayStatsOf, keyOf } from '../../../../main/library/records/day-stats.ts';
import { dailyBarHeight } from '../page/daily-bar-height.ts';
import { addDays } from './days.ts';
import { countDoneThisWeek, doneTodoOf } from './done-todos.ts';
import { buildMonth } from './month.ts';
import { arcPath, dayArcs, dayMarks } from './ring.ts';
import { summarizeActivity } from './summary.ts';
import { formatDuration, formatHours, highlightOf } from './texts.ts';

/** A Wednesday. */
const TODAY = new Date(2026, 2, 4, 15);
const HOUR = 3_600_000;

/**
 * One capture at ten in the morning, counted from local midnight. Unless told otherwise it is an
 * hour's recording; −1 as `daysAgo` means tomorrow.
 */
const capture = (
  daysAgo: number,
  kind: ActivityCapture['kind'] = 'recording',
  durationMs = HOUR,
): ActivityCapture => ({
  key: '',
  startMs: addDays(TODAY, -daysAgo).getTime() + 10 * HOUR,
  durationMs,
  kind,
});
const summaryOf = (captures: ActivityCapture[]) => summarizeActivity(dayStatsOf(captures), TODAY.getTime());
/**
 * Both ends are included: 0 to 6 makes seven days.
 */
const daysAgo = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, place) => from + place);
/**
 * The bounds count calendar days, and weekends are then dropped: 1 to 14 leaves ten weekdays.
 * Sunday is 0 and Saturday 6, the two that leave no remainder.
 */
const weekdaysAgo = (from: number, to: number) =>
  daysAgo(from, to).filter((days) => addDays(TODAY, -days).getDay() % 6 !== 0);

// Each case names just the fields it is about. Typing raises `handed` but doesn't make a day
// count, tomorrow is left out altogether, and a milestone is told if today is one of its days.
test.each([
  ['nothing', [], { lifetimeDays: 0, cardEligible: false, firstDay: undefined, moment: undefined }],
  [
    'typing alone',
    [capture(0, 'typed')],
    { lifetimeDays: 0, lifetime: { ideas: 0, handed: 1, recordedMs: 0 } },
  ],
  [
    'a day that is yet to come',
    [capture(-1)],
    { lifetimeDays: 0, lifetime: { ideas: 0, handed: 0, recordedMs: 0 } },
  ],
  ['three weekdays', [0, 1, 2].map((days) => capture(days)), { cardEligible: true, runSince: undefined }],
  ['a weekend', [3, 4].map((days) => capture(days)), { lifetimeDays: 2, cardEligible: false }],
  ['seven days', daysAgo(0, 6).map((days) => capture(days)), { moment: { kind: 'milestone', days: 7 } }],
  ['seven days, none of them today', daysAgo(1, 7).map((days) => capture(days)), { moment: undefined }],
])('%s', (_, captures, summary) => {
  expect(summaryOf(captures)).toMatchObject(summary);
});

// The expected number is how many days ago the run began. Nine weekdays, from 0 to 12 days ago,
// are too few, while ten are told. In the last case the weekday 14 days ago is missing, so the
// older days don't extend the run.
test.each([
  ['goes on over weekends and a today that has only begun', weekdaysAgo(1, 14), 14],
  ['is too short to be told', weekdaysAgo(0, 12), undefined],
  ['ends where a weekday was left out', [...weekdaysAgo(0, 13), ...weekdaysAgo(15, 20)], 13],
])('a run %s', (_, days, since) => {
  const { runSince } = summaryOf(days.map((each) => capture(each)));
  expect(runSince).toEqual(since === undefined ? undefined : addDays(TODAY, -since));
});

test('the fullest thirty days are those that no earlier ones equalled', () => {
  const recent = daysAgo(0, 11);
  // Twelve recent days against a single one before the last thirty. Next, twelve older days equal
  // them, which is enough to lose the title; with no older days at all there is nothing to beat.
  expect(summaryOf([...recent, 40].map((days) => capture(days))).moment).toEqual({ kind: 'fullest' });
  expect(summaryOf([...recent, ...daysAgo(40, 51)].map((days) => capture(days))).moment).toBeUndefined();
  expect(summaryOf(recent.map((days) => capture(days))).moment).toBeUndefined();
});

// The captures fall on the first three days of March, which begins on a Sunday. Two days tie at an
// hour and the earlier one is the fullest. The voice capture lasts an hour as well, yet adds
// nothing to the recorded time.
test('a month', () => {
  const stats = dayStatsOf([
    capture(2, 'recording', HOUR),
    capture(1, 'recording', HOUR),
    capture(3, 'voice'),
  ]);
  const { usedDays, daily, fullest, totals } = buildMonth(stats, 2026, 2);
  expect([usedDays, daily.length, fullest]).toEqual([[1, 2, 3], 31, { day: 2, recordedMs: HOUR }]);
  expect(totals).toEqual({ recordedMs: 2 * HOUR, recordings: 2, voice: 1, usedDays: 3, weekendDaysUsed: 1 });
});

test('a week of to-dos begins on Monday', () => {
  const done = (completedAt: Date, type = 'todo') =>
    doneTodoOf({ type, state: 'done', completedAt: completedAt.toISOString() });
  // Monday morning counts, late Sunday evening doesn't, and the third is of another type.
  const todos = [done(new Date(2026, 2, 2, 9)), done(new Date(2026, 2, 1, 23)), done(TODAY, 'share')];
  expect(countDoneThisWeek(todos.flat(), TODAY.getTime())).toBe(1);
  expect(doneTodoOf({ type: 'todo', state: 'done' })).toEqual([]);
});

// Minutes are rounded before hours are split off: 3,580 seconds are 59.7 minutes, so they read as
// 1h 0m and not as 60 min. The short form rounds an hour and a half up to 2h.
test.each([
  [0, '0 min', '0h'],
  [20_000, '< 1 min', '< 1 min'],
  [30_000, '1 min', '1 min'],
  [3_580_000, '1h 0m', '1h 0m'],
  [1.5 * HOUR, '1h 30m', '2h'],
])('%i ms are "%s", in short "%s"', (ms, duration, hours) => {
  expect([formatDuration(ms), formatHours(ms)]).toEqual([duration, hours]);
});

test('only one thing is said of a day', () => {
  const runSince = new Date(2026, 1, 2);
  // With both given, the milestone is what gets said.
  expect(highlightOf({ runSince, moment: { kind: 'milestone', days: 30 } })).toContain('30 days with you');
  expect(highlightOf({ runSince })).toBe('Every weekday since Feb 2');
  expect(highlightOf({})).toBe('');
});

test('days stand around the ring from twelve o’clock on', () => {
  const arcs = dayArcs(30);
  // Thirty days get 12 degrees each, less a gap of 2.6. Half of it lies on either side, so the
  // first arc starts at −90 + 1.3 and the last ends 1.3 short of 270, which is twelve o'clock
  // again.
  expect([arcs[0], arcs[29]].map((arc) => [arc?.start.toFixed(1), arc?.end.toFixed(1)])).toEqual([
    ['-88.7', '-79.3'],
    ['259.3', '268.7'],
  ]);
  // The end's x is matched loosely because the cosine of 90 degrees comes out as a tiny number,
  // not as 0.
  expect(arcPath({ x: 0, y: 0 }, 10, { start: 0, end: 90 })).toMatch(/^M 10 0 A 10 10 0 0 1 \S+ 10$/);
  const day = { used: true, recordedMs: 0, isWeekend: false };
  expect(
    dayMarks([{ ...day, recordedMs: 4 }, { ...day, recordedMs: 1 }, day, { ...day, used: false }]),
  ).toEqual([
    { kind: 'used', weight: 1, fullest: true },
    { kind: 'used', weight: 0.25, fullest: false },
    { kind: 'used', weight: 0, fullest: false },
    { kind: 'empty' },
  ]);
  // 1 of 100 would round to 0 pixels and is lifted to 6; nothing recorded gives the lower stub of
  // 2.
  expect([dailyBarHeight(1, 100), dailyBarHeight(100, 100), dailyBarHeight(0, 100)]).toEqual([6, 48, 2]);
  // A key is year, month and day as one number, with the month counted from 1.
  expect(keyOf(addDays(new Date(2026, 2, 28), 2))).toBe(20260330);
});
