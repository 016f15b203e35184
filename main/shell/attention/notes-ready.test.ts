import { expect, test, vi } from 'vitest';
import { createHandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import type { Route } from '../windows/window-tabs.ts';
import { createNotesReady, notesReadyCopy, type UploadedMeeting } from './notes-ready.ts';

const meeting: UploadedMeeting = {
  meetingId: 'standup',
  appName: 'Zoom',
  startedAt: Date.parse('2026-10-05T09:00:00'),
  audio: { durationSeconds: 1800 },
};

function library() {
  const recordings: { id: string; notesReady?: true }[] = [{ id: 'a' }, { id: 'b' }, { id: 'c' }];
  const screen: { route?: Route } = {};
  const [show, open, outcome] = [vi.fn(() => () => {}), vi.fn(), vi.fn()];
  const sessions = vi.fn(async () => recordings);
  const { elapsed, pass } = createHandClock();
  const notes = createNotesReady({
    sessions,
    elapsed,
    enabled: () => true,
    focusedRoute: () => screen.route,
    show,
    open,
    outcome,
    hourCycle: () => undefined,
  });
  return { ...notes, recordings, sessions, pass, screen, show, outcome };
}

test('tells once of notes that are written, and of a recording that is gone', async () => {
  const { expect: expectNotes, check, recordings, screen, show, outcome } = library();
  for (const id of ['a', 'b', 'c']) expectNotes(id, { ...meeting, meetingId: id });
  await check();
  expect(outcome).not.toHaveBeenCalled();

  recordings.splice(0, 3, { id: 'a', notesReady: true }, { id: 'b', notesReady: true });
  screen.route = { section: 'sessions', selectedId: 'b' };
  await Promise.all([check(), check()]);
  expect(outcome.mock.calls).toEqual([
    ['a', 'ready'],
    ['b', 'ready'],
    ['c', 'none'],
  ]);
  expect(show).toHaveBeenCalledTimes(1);
});

test('a meeting that has no notes after a day never gets any, and costs nothing from then on', async () => {
  const { expect: expectNotes, check, sessions, pass, show, outcome } = library();
  expectNotes('a', meeting);
  pass(23 * 3_600_000);
  await check();
  expect(outcome).not.toHaveBeenCalled();
  pass(3_600_000);
  await check();
  expect(outcome.mock.calls).toEqual([['standup', 'none']]);
  expect(show).not.toHaveBeenCalled();
  const asked = sessions.mock.calls.length;
  await check();
  expect(sessions).toHaveBeenCalledTimes(asked);
});

test('the banner says when the meeting was', () => {
  expect(notesReadyCopy(meeting)).toEqual({
    title: 'Your notes are ready',
    body: expect.stringMatching(/^Zoom · 9:00.+9:30.AM$/),
  });
  expect(notesReadyCopy(meeting, 'h23').body).toMatch(/^Zoom · 09:00.+09:30$/);
  expect(notesReadyCopy({ ...meeting, appName: null }).body).toMatch(/^Meeting · /);
});
