/*
 * Checks reminders in both directions: a lead and a due day give a stored moment, and a stored
 * moment is read back as the lead that would produce it. Moving the due day builds on that
 * reading. The tests are tied to one time zone because the leads count on the local calendar.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { dueChange, REMINDER_LEADS, remindAtFor, remindValue } from './reminders.ts';

/** The clocks go forward on 29 March 2026. The table below is made there too, before any test begins. */
const inBerlin = () => void vi.stubEnv('TZ', 'Europe/Berlin');
// Called at once as well, because beforeEach runs too late for the moments in the table, which are
// worked out while the module loads.
inBerlin();
beforeEach(inBerlin);

const local = (...moment: [number, number, number, number, number?]) => new Date(...moment).toISOString();

// A time that is no clock time, such as 25:00, counts as none, so the day starts at 9. The week
// before 30 March has 167 hours: taking off 168 would give 7:00 instead of 8:00.
test.each([
  ['2026-01-05', undefined, 'At due time', local(2026, 0, 5, 9)],
  ['2026-01-05', '25:00', 'At due time', local(2026, 0, 5, 9)],
  ['2026-01-05', undefined, '1 hour before', local(2026, 0, 5, 8)],
  ['2026-01-05', '00:30', '1 hour before', local(2026, 0, 4, 23, 30)],
  ['2026-03-30', '08:00', '1 day before', local(2026, 2, 29, 8)],
  ['2026-03-30', '08:00', '1 week before', local(2026, 2, 23, 8)],
  ['whenever', undefined, 'At due time', undefined],
])('%s at %s, %s', (day, time, label, reminder) => {
  const lead = REMINDER_LEADS.find((each) => each.label === label);
  expect(lead && remindAtFor(day, time, lead)).toBe(reminder);
  if (reminder) expect(remindValue(day, time, reminder)).toBe(label);
});

test('a reminder at a moment of its own is told by that moment', () => {
  expect(remindValue('2026-01-05', undefined, local(2026, 0, 5, 15, 5))).toBe('Jan 5, 3:05 PM');
  expect(remindValue(undefined, undefined, local(2026, 0, 5, 9))).toBe('Jan 5, 9:00 AM');
  expect(remindValue('2026-01-05', undefined, 'soon')).toBeUndefined();
});

test('a reminder that counts back from the day moves with it', () => {
  const todo = { due: '2026-01-05', dueTime: '10:00', remindAt: local(2026, 0, 4, 10) };
  // 10:00 on the 4th is one day before the due time, so it moves to the 8th. An hour later fits no
  // lead, and the change then leaves the reminder out.
  expect(dueChange(todo, '2026-01-09')).toEqual({ due: '2026-01-09', remindAt: local(2026, 0, 8, 10) });
  expect(dueChange({ ...todo, remindAt: local(2026, 0, 4, 11) }, '2026-01-09')).toEqual({
    due: '2026-01-09',
  });
  // Without a day there is nothing to count from, so the time and the reminder go too.
  expect(dueChange(todo, null)).toEqual({ due: null, dueTime: null, remindAt: null });
});
