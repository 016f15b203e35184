/*
 * Follows one meeting through the panel's switches and then moves to a second. `state` holds the
 * preference and the streaming flag, and the choice's setters write back to it, so each step
 * builds on the one before.
 */
import { expect, test } from 'vitest';
import type { MeetingTranscribe } from '../meetings/meeting-notes-state.ts';
import { MEETING } from './live.fixture.ts';
import { scriptedMeeting } from './scripted-meeting.fixture.ts';
import { createTranscribingChoice } from './transcribing-choice.ts';

test('the preference holds from the next meeting on, the panel’s switches at once', async () => {
  const { meetings, last, pass } = await scriptedMeeting();
  const state: { active: typeof MEETING; mode?: MeetingTranscribe; streams?: boolean } = { active: MEETING };
  const choice = createTranscribingChoice({
    active: () => state.active,
    captureOn: () => true,
    transcribe: () => state.mode,
    setTranscribe: (mode) => Object.assign(state, { mode }),
    setLive: (streams) => Object.assign(state, { streams }),
    liveMeetings: meetings,
  });
  const shown = () => [state.streams, last.panel?.liveText, last.panel?.switched];

  choice.syncLive();
  // The first sync has already fixed m1 as live, so the next one does not look at this again.
  state.mode = 'after';
  choice.syncLive();
  expect(shown()).toEqual([true, 'on', undefined]);
  state.mode = 'live';

  choice.useAfterTheMeeting('m1', false);
  expect(shown()).toEqual([false, 'off', 'meeting']);
  choice.useLiveText('m1');
  expect(shown()).toEqual([true, 'on', undefined]);
  expect(last.view?.delivery.lost).toBe(true);
  choice.useAfterTheMeeting('m1', true);
  // After `always`, `useLive` refuses, so the choice returns early and nothing changes.
  choice.useLiveText('m1');
  expect(shown()).toEqual([false, 'off', 'always']);

  // A new id takes the preference afresh, and `always` has left that at `after`.
  state.active = { ...MEETING, meetingId: 'm2' };
  choice.syncLive();
  await pass();
  expect(last.view).toMatchObject({ meetingId: 'm2', transcript: 'offline', liveText: 'off' });
});
