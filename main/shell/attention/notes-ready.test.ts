import { expect, test, vi } from 'vitest';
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
  const notes = createNotesReady({
    sessions: async () => recordings,
    enabled: () => true,
    focusedRoute: () => screen.route,
    show,
    open,
    outcome,
  });
  return { ...notes, recordings, screen, show, outcome };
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

test('the banner says when the meeting was', () => {
  expect(notesReadyCopy(meeting)).toEqual({
    title: 'Your notes are ready',
    body: expect.stringMatching(/^Zoom · 9:00.+9:30.AM$/),
  });
  expect(notesReadyCopy({ ...meeting, appName: null }).body).toMatch(/^Meeting · /);
});
