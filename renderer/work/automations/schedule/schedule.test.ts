import { expect, test, vi } from 'vitest';
import { automation } from '../automations.fixture.ts';
import {
  isPastTiming,
  isPossible,
  nextHourDraft,
  scheduleStart,
  timingChanged,
  timingOf,
} from './schedule-draft.ts';
import { describeSchedule, describeWhen, ordinal } from './schedule-words.ts';
import { instantOf, isDeviceZone, nextWholeHour } from './wall-clock.ts';

const NOW = Date.parse('2025-01-06T10:59:30Z');
const CUSTOM = 'Custom schedule';
/** Some versions of the platform put a narrow space before "AM". */
const plain = (words?: string) => words?.replace(/\s/g, ' ');

test.each([
  ['2025-07-01T09:00:00', 'America/New_York', '2025-07-01T13:00:00.000Z'],
  ['2025-07-01T00:00:00', 'Asia/Tokyo', '2025-06-30T15:00:00.000Z'],
  // On days when the clocks are changed: a time just after it, one that is left out, and one that comes twice.
  ['2025-03-09T03:30:00', 'America/New_York', '2025-03-09T07:30:00.000Z'],
  ['2025-03-09T02:30:00', 'America/New_York', '2025-03-09T06:30:00.000Z'],
  ['2025-11-02T01:30:00', 'America/New_York', '2025-11-02T05:30:00.000Z'],
  ['2025-03-30T01:30:00', 'Europe/Paris', '2025-03-30T00:30:00.000Z'],
  ['2025-03-30T02:30:00', 'Europe/Paris', '2025-03-30T01:30:00.000Z'],
  ['2025-10-26T02:30:00', 'Europe/Paris', '2025-10-26T01:30:00.000Z'],
])('%s in %s is %s', (shown, zone, instant) => {
  expect(instantOf(shown, zone)).toBe(instant);
});

test.each([
  ['Asia/Kolkata', true],
  ['Asia/Calcutta', true],
  ['Asia/Colombo', false],
  ['Mars/Olympus', false],
])('on a computer in Kolkata, %s is its own zone: %s', (zone, isOwn) => {
  vi.stubEnv('TZ', 'Asia/Kolkata');
  expect(isDeviceZone(zone)).toBe(isOwn);
});

test.each([
  ['2025-01-06T10:00:00Z', 'UTC', '2025-01-06', '11:00'],
  ['2025-01-06T10:59:00Z', 'UTC', '2025-01-06', '11:00'],
  ['2025-01-06T18:00:00Z', 'Asia/Kolkata', '2025-01-07', '00:00'],
  ['2025-03-30T00:30:00Z', 'Europe/Paris', '2025-03-30', '03:00'],
])('the whole hour after %s in %s', (now, zone, date, time) => {
  expect(nextWholeHour(Date.parse(now), zone)).toEqual({ date, time });
});

test.each([
  [{ recurrence: 'daily:09:00' }, 'Every day · 9:00 AM', { recurrence: 'daily:09:00' }],
  [{ recurrence: 'weekly:Friday:17:30' }, 'Every Friday · 5:30 PM', { recurrence: 'weekly:fri:17:30' }],
  [{ recurrence: 'monthly:02:00:05' }, 'Monthly on the 2nd · 12:05 AM', { recurrence: 'monthly:2:00:05' }],
  [{ scheduledAt: '2025-01-06T14:00:00.000Z' }, 'Once · Mon, Jan 6, 3:00 PM', { at: '2025-01-06T15:00:00' }],
  [
    { trigger: 'session_notes_ready', recurrence: '?' },
    'After each session',
    { trigger: 'session_notes_ready' },
  ],
  [{ recurrence: 'daily:24:00' }, CUSTOM, { recurrence: 'daily:24:00' }],
  [{ recurrence: 'monthly:0:09:00' }, CUSTOM, { recurrence: 'monthly:0:09:00' }],
  [{ recurrence: 'monthly:32:09:00' }, CUSTOM, { recurrence: 'monthly:32:09:00' }],
  [{ recurrence: 'monthly:001:09:00' }, 'Monthly on the 1st · 9:00 AM', undefined],
  [{ recurrence: 'weekly:xyz:09:00' }, CUSTOM, undefined],
  [{ recurrence: '0 9 * * 1', scheduledAt: '2025-01-06T14:00:00.000Z' }, CUSTOM, undefined],
  [{}, CUSTOM, undefined],
  [{ scheduledAt: 'soon' }, CUSTOM, undefined],
  [{ scheduledAt: '2025-01-06T14:00:00.000Z', timezone: 'Mars/Olympus' }, CUSTOM, undefined],
  [{ recurrence: 'daily:09:00', timezone: '' }, 'Every day · 9:00 AM', undefined],
])('%o reads "%s"', (fields, words, edited) => {
  const task = automation(fields);
  expect(plain(describeSchedule(task))).toBe(words);
  expect(timingOf(scheduleStart(task, NOW))).toEqual(edited);
});

test('the next run is told in its own zone, or not at all', () => {
  expect(plain(describeWhen('2025-01-06T14:00:00.000Z', 'Europe/Paris'))).toBe('Mon, Jan 6 · 3:00 PM');
  expect([describeWhen('soon', 'UTC'), describeWhen('2025-01-06', 'Mars')]).toEqual([undefined, undefined]);
});

test('days are counted as the language does', () => {
  expect([1, 4, 11, 13, 21, 22, 23].map(ordinal).join(' ')).toBe('1st 4th 11th 13th 21st 22nd 23rd');
});

test('only what the repeat uses is a change', () => {
  const start = scheduleStart(automation({ recurrence: 'daily:09:00' }), NOW);
  const changes = [{ weekday: 'fri', day: 9 }, { repeat: 'weekly' }, { time: '09:01' }] as const;
  expect(changes.map((change) => timingChanged({ ...start, ...change }, start, false))).toEqual([
    false,
    true,
    true,
  ]);
});

test('the current minute is past, unless it was saved before', () => {
  const at = (time: string) => ({ ...nextHourDraft('UTC', NOW), time });
  expect(isPastTiming(at('10:59'), at('10:59'), 'UTC', false, NOW)).toBe(true);
  expect(isPastTiming(at('11:00'), at('11:00'), 'UTC', false, NOW)).toBe(false);
  expect(isPastTiming(at('09:00'), at('09:00'), 'UTC', true, NOW)).toBe(false);
  expect(isPastTiming(at('09:30'), at('09:00'), 'UTC', true, NOW)).toBe(true);
});

test.each([
  ['daily:23:59', true],
  ['monthly:31:00:00', true],
  ['daily:25:00', false],
  ['weekly:mon:09:60', false],
  ['monthly:0:09:00', false],
  ['monthly:32:09:00', false],
])('whether %s can be saved again', (recurrence, possible) => {
  expect(isPossible(scheduleStart(automation({ recurrence })))).toBe(possible);
});
