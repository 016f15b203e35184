/** Meetings as a Mac records them: through the helper program, and judged by what the back end is given. */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from 'vitest';
import { eventText } from '../../main/conversation/events/session-event.ts';
import type { Services } from '../../standins/services/services.ts';
import { test } from '../application.ts';
import { accountOf, JONAS, mainWindow, signedInWindow, signIn, signOut } from '../person.ts';
import { activeMeeting, filesOf, meetingUnderWay, uploaded } from './recorded-meeting.ts';

test('the first call is explained, recorded with both voices and uploaded; a discarded one is not', async ({
  start,
  services,
  home,
}) => {
  const application = await start({ platform: 'darwin', system: { microphone: 'not-determined' } });
  const { control, desktop } = application;
  const window = await mainWindow(application);
  const pill = desktop.getByRole('region', { name: 'Meeting pill' });
  const explainer = window.getByRole('alertdialog', { name: 'Let Noriva take notes in your meetings' });
  await signIn(window);
  await explainer.getByRole('radio', { name: /^After the meeting/ }).check();
  await explainer.getByRole('button', { name: 'See which' }).click();
  await window.getByRole('dialog').getByText('Japanese').waitFor();
  await window.keyboard.press('Escape');
  await explainer.getByRole('button', { name: 'Not now' }).click();

  await control('beginCall');
  await pill.getByRole('button', { name: 'Take notes' }).click();
  expect(await explainer.getByRole('radio', { name: /^Live/ }).isChecked()).toBe(true);
  await explainer.getByRole('button', { name: 'Continue' }).click();
  await desktop.getByRole('button', { name: 'Allow', exact: true }).click();
  const meetingId = await meetingUnderWay(window);
  await desktop.getByRole('menuitem', { name: /^Taking notes · Zoom/ }).waitFor();

  await control('sayInCall', 'Do we launch?');
  await control('pressPill', 'pause');
  await expect.poll(() => activeMeeting(window)).toMatchObject({ paused: true });
  await control('say', 'Off the record.');
  await window.evaluate(() => globalThis.window.noriva.liveMeeting.setPaused(false));
  await expect.poll(() => activeMeeting(window)).toMatchObject({ paused: false });
  await control('say', 'Yes, on Friday.');
  await control('endCall');

  const { seconds, toldSeconds, words } = await uploaded(services, meetingId, window);
  expect(words).toEqual(['1 Do', '1 we', '1 launch?', '0 Yes,', '0 on', '0 Friday.']);
  expect(seconds).toBeCloseTo(toldSeconds, 0);
  await pill.getByText('The notes are written.').waitFor();
  expect(transcriptOf(services, meetingId)).toBe('Do we launch? Yes, on Friday.');

  await desktop.getByRole('menuitem', { name: /^Start meeting notes/ }).click();
  const discarded = await meetingUnderWay(window);
  await control('say', 'Never mind.');
  await control('pressPill', 'discard');
  await expect.poll(() => keptMeetings(home)).toEqual([]);
  await expect.poll(() => sessionOf(services, discarded)).toBeUndefined();
  expect(filesOf(services, discarded)).toEqual([]);
});

test('a meeting arrives once and for its own account, after a crash, a kill and a sign-out', async ({
  start,
  services,
  home,
}) => {
  const first = await start({ platform: 'darwin' });
  let window = await signedInWindow(first);
  await window.evaluate(() => globalThis.window.noriva.core.setMeetingTranscribe('after'));
  await first.control('beginCall');
  await first.control('pressPill', 'accept');
  const crashed = await meetingUnderWay(window);
  await first.control('say', 'Before the crash.');
  const bytes = services.hold('PUT /files/{personId}/{fileId}');
  await first.control('crashHelper');
  await bytes.arrived;
  await first.kill();

  const second = await start({ platform: 'darwin' });
  const { control, desktop } = second;
  window = await mainWindow(second);
  await expect.poll(() => keptMeetings(home)).toEqual([]);
  expect((await uploaded(services, crashed, window)).words).toEqual(['0 Before', '0 the', '0 crash.']);

  await control('beginCall');
  await control('pressPill', 'accept');
  const left = await meetingUnderWay(window);
  await control('say', 'For Mika only.');
  services.disturb('POST /base/files', { status: 429 });
  await signOut(window);
  await desktop.getByRole('button', { name: 'End Meeting and Sign Out' }).click();
  await control('endCall');
  await signIn(window, JONAS);
  await accountOf(window, 'Jonas Weber').waitFor();
  await expect.poll(() => control('pill')).toMatchObject({ outcome: 'none' });
  expect([keptMeetings(home), services.accountOf('user_jonas').files]).toEqual([[left], []]);

  // The sign-out may have come before the refusal, which would now cost a retry's long wait.
  services.calm();
  await signOut(window, 'Jonas Weber');
  await signIn(window);
  expect((await uploaded(services, left, window)).words).toEqual(['0 For', '0 Mika', '0 only.']);
  await expect.poll(() => keptMeetings(home)).toEqual([]);
  for (const meetingId of [crashed, left]) {
    const [file, ...doubles] = filesOf(services, meetingId);
    expect([Object.keys(sessionOf(services, meetingId)?.state.audioProfiles ?? {}), doubles]).toEqual([
      [file?.id],
      [],
    ]);
  }
});

function keptMeetings(home: string): string[] {
  const support = join(home, 'Library', 'Application Support');
  return readdirSync(join(support, readdirSync(support)[0] ?? '', 'helper-meetings'));
}

function sessionOf(services: Services, meetingId: string) {
  const { sessions, made } = services.accountOf('user_mika');
  return sessions.find(({ id }) => id === made[`session desktop:${meetingId}`]);
}

function transcriptOf(services: Services, meetingId: string): string {
  const events = services.accountOf('user_mika').events[sessionOf(services, meetingId)?.id ?? ''] ?? [];
  return events.map(({ content }) => eventText(content)).join(' ');
}
