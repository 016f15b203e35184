import { createElement } from 'react';
import { renderToString } from 'react-dom/server';
import { expect, test } from 'vitest';
import type { LiveMeeting } from '../../../main/live/live-meeting.ts';
import { fakeBridge, later, settle } from '../page.fixture.ts';
import { trackLiveMeeting, useLiveMeeting } from './live-meeting.ts';

function Notes() {
  return useLiveMeeting().meeting?.notes;
}

test('the meeting of an account that has left is not in the next one’s page', async () => {
  const meeting = { meetingId: 'hers', state: 'live', lines: [], notes: 'Private' } as unknown as LiveMeeting;
  const lines = later<LiveMeeting>();
  const answers = [async () => meeting, () => lines.promise];
  const { api, tell } = fakeBridge({ 'liveMeeting.get': () => answers.shift()?.() });
  const stop = trackLiveMeeting(api);
  await settle();
  expect(renderToString(createElement(Notes))).toBe('Private');

  tell('liveMeetingChanged', { ...meeting, sameLines: 1 });
  stop();
  lines.answer(meeting);
  await settle();
  expect(renderToString(createElement(Notes))).toBe('');
});
