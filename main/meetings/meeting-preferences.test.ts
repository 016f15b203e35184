import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { createHandClock } from '../base/fixtures/hand-clock.fixture.ts';
import { scratchFolder } from '../base/fixtures/scratch-folder.fixture.ts';
import { AUTOMATIC_DEVICES, createMeetingPreferences, pauseEnd } from './meeting-preferences.ts';

function preferences(stored?: object) {
  const path = join(scratchFolder(), 'meeting-preferences.json');
  if (stored) writeFileSync(path, JSON.stringify(stored));
  const clock = createHandClock();
  const slept = { milliseconds: 0 };
  const onChange = vi.fn();
  const now = () => clock.now() + slept.milliseconds;
  const open = () => createMeetingPreferences({ path, onChange, now, schedule: clock.schedule });
  return { ...open(), open, path, clock, slept, onChange };
}

test.each([
  ['hour', '2026-10-05T10:15', '2026-10-05T11:15'],
  ['tomorrow', '2026-10-31T23:30', '2026-11-01T08:00'],
  ['tomorrow', '2026-10-05T00:30', '2026-10-06T08:00'],
] as const)('a pause of "%s" from %s ends at %s', (length, from, to) => {
  expect(pauseEnd(length, Date.parse(from))).toBe(Date.parse(to));
});

test('a pause ends by itself, and at the waking of a computer that slept through its end', () => {
  const { pause, pausedUntil, refresh, clock, slept, onChange } = preferences();
  pause('hour');
  clock.pass(3_599_999);
  expect([pausedUntil(), onChange.mock.calls.length]).toEqual([clock.now() + 1, 1]);
  clock.pass(1);
  expect([pausedUntil(), onChange.mock.calls.length]).toEqual([null, 2]);

  pause('hour');
  slept.milliseconds = 4_000_000;
  refresh();
  expect([pausedUntil(), onChange.mock.calls.length, clock.untilNext()]).toEqual([null, 4, undefined]);
});

test('a pause ends also when that cannot be written down', () => {
  const { pause, path, clock, onChange } = preferences();
  pause('hour');
  mkdirSync(`${path}.tmp`);
  clock.pass(3_600_000);
  expect(onChange).toHaveBeenCalledTimes(2);
});

test('what was stored and no longer holds is as good as nothing', () => {
  const stored = { pausedUntil: 1, transcribe: true, devices: { microphone: null, meetingAudio: 'none' } };
  const { pausedUntil, transcribe, devices, clock, onChange } = preferences(stored);
  expect([pausedUntil(), transcribe(), devices()]).toEqual([null, undefined, AUTOMATIC_DEVICES]);
  clock.pass(0);
  expect(onChange).toHaveBeenCalledOnce();
});

test('keeps each choice for the next start, and says nothing of one that changes nothing', () => {
  const { open, path, onChange, ...kept } = preferences();
  kept.setDevices(AUTOMATIC_DEVICES);
  kept.resume();
  expect(existsSync(path)).toBe(false);
  const headset = { microphone: 'headset', meetingAudio: 'app' } as const;
  for (let times = 0; times < 2; times++) {
    kept.setTranscribe('after');
    kept.setExplained();
    kept.setEndingDismissed();
    kept.setDevices(headset);
  }
  const next = open();
  expect([next.transcribe(), next.explained(), next.endingDismissed(), next.devices()]).toEqual([
    'after',
    true,
    true,
    headset,
  ]);
  expect(onChange).toHaveBeenCalledTimes(4);
});
