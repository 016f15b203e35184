/** A meeting on a Mac while it is under way: its words, the notes beside them, and a question about it. */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { eventText } from '../../main/conversation/events/session-event.ts';
import type { LiveMeeting } from '../../main/live/live-meeting.ts';
import { test } from '../application.ts';
import { accountOf, JONAS, signedInWindow, signIn, signOut } from '../person.ts';
import { phoneOf } from '../phone.ts';
import { meetingUnderWay } from './recorded-meeting.ts';

/** The meeting as the window was last told of it. */
async function follow(window: Page): Promise<() => Promise<LiveMeeting | null | undefined>> {
  const told = await window.evaluateHandle(() => {
    const last: { meeting?: LiveMeeting | null } = {};
    const { get, onChange } = globalThis.window.noriva.liveMeeting;
    onChange(async (told) => Object.assign(last, { meeting: told?.sameLines ? await get() : told }));
    return last;
  });
  return () => told.evaluate(({ meeting }) => meeting);
}

test('words appear as they are spoken, beside notes and an answer, and are the session’s transcript', async ({
  start,
  services,
}) => {
  const application = await start({ platform: 'darwin' });
  const { control, desktop } = application;
  const window = await signedInWindow(application);
  const pill = desktop.getByRole('region', { name: 'Meeting pill' });
  let meeting = await follow(window);
  const said = async () => (await meeting())?.lines.map(({ who, text }) => `${who}: ${text}`);
  const notes = async () => (await meeting())?.notes;

  // Only a computer that can answer for the lines keeps them until the end.
  const thisComputer = () =>
    window.evaluate(async () => {
      const { devices, thisMacId } = await globalThis.window.noriva.agents.getStatus();
      return devices.find(({ deviceId }) => deviceId === thisMacId);
    });
  await expect.poll(thisComputer).toBeDefined();
  await expect.poll(() => control('agentDaemon')).not.toBeNull();
  const sharing = window.evaluate(() => globalThis.window.noriva.agents.addFolder());
  await desktop.getByLabel('Paths, one a line').fill((await control('agentDaemon'))?.project ?? '');
  await desktop.getByRole('dialog').getByRole('button', { name: 'Share' }).click();
  await sharing;
  await expect.poll(async () => (await thisComputer())?.workspaces).toHaveLength(2);

  await control('beginCall');
  await pill.getByRole('button', { name: 'Take notes' }).click();
  const meetingId = await meetingUnderWay(window);
  await expect.poll(async () => (await meeting())?.sessionId).toBeDefined();
  const sessionId = (await meeting())?.sessionId ?? '';

  await control('sayInCall', 'Do we launch?');
  await control('say', 'Yes, on Friday.');
  await expect.poll(said).toEqual(['Speaker 1: Do we launch?', 'You: Yes, on Friday.']);
  await pill.getByText('You: Yes, on Friday.').waitFor();

  const account = services.accountOf('user_mika');
  const stored = () => account.sessions.find(({ id }) => id === sessionId)?.state;
  await expect.poll(() => stored()?.live).toMatchObject({ lines: 'at_end' });
  const { deviceId = '', workspaces } = (await thisComputer()) ?? {};
  const phone = phoneOf(services);
  const conversation = { provider: 'claude', deviceId, workspaceId: workspaces?.[1]?.id, title: 'Catch up' };
  const { sessionId: work } = await phone.createAgentConversation(conversation);
  const text = `Read meeting ${sessionId}`;
  await phone.sendAgentMessage(work, { clientMessageId: crypto.randomUUID(), text });
  await expect.poll(() => JSON.stringify(account.events[work] ?? [])).toContain('Yes, on Friday.');

  // No line changes from here on, so the new page has to ask for them.
  await window.reload();
  await accountOf(window).waitFor();
  meeting = await follow(window);
  await window.evaluate((id) => globalThis.window.noriva.liveMeeting.editNotes(id, 0, 'Launch'), meetingId);
  await control('actInPanel', { type: 'notesEdit', meetingId, baseRev: 1, text: 'Launch: Fri' });
  await control('actInPanel', { type: 'notesEdit', meetingId, baseRev: 1, text: 'Launch: Friday' });
  await window.evaluate(
    (id) => globalThis.window.noriva.liveMeeting.editNotes(id, 1, 'The Launch'),
    meetingId,
  );
  await expect.poll(notes).toBe('The Launch: Friday');
  expect(await said()).toHaveLength(2);

  const requestId = crypto.randomUUID();
  await control('actInPanel', { type: 'ask', meetingId, requestId, question: 'What did I miss?' });
  // The panel's button does nothing until the answer is whole.
  await expect
    .poll(async () => {
      if (!(await notes())?.includes('> Noriva'))
        await control('actInPanel', { type: 'askAddToNotes', meetingId, requestId });
      return notes();
    })
    .toMatch(/^The Launch: Friday\n\n> .+\n> Noriva · /s);

  await control('endCall');
  await expect.poll(() => stored()?.live).toMatchObject({ delivered: true });
  const lines = account.events[sessionId]?.filter(({ invocationId }) => invocationId === `live-${sessionId}`);
  expect(lines?.map((line) => `${line.author}: ${eventText(line.content)}`)).toEqual(await said());
  expect(stored()?.userNotes).toMatchObject({ text: await notes() });

  await signOut(window);
  await signIn(window, JONAS);
  await accountOf(window, 'Jonas Weber').waitFor();
  expect(await window.evaluate(() => globalThis.window.noriva.liveMeeting.get())).toBeNull();
  expect(
    await window.evaluate((id) => globalThis.window.noriva.liveMeeting.notesForSession(id), sessionId),
  ).toBeNull();
});
