import { createElement } from 'react';
import { renderToString } from 'react-dom/server';
import { expect, test } from 'vitest';
import { fakeBridge, settle } from '../page.fixture.ts';
import { trackLiveMeeting, useLiveMeeting } from './live-meeting.ts';

function Notes() {
  return useLiveMeeting().meeting?.notes;
}

test('the meeting of an account that has left is not in the next one’s page', async () => {
  const meeting = { meetingId: 'hers', state: 'live', lines: [], notes: 'Private' };
  const stop = trackLiveMeeting(fakeBridge({ 'liveMeeting.get': () => meeting }).api);
  await settle();
  expect(renderToString(createElement(Notes))).toBe('Private');
  stop();
  expect(renderToString(createElement(Notes))).toBe('');
});
