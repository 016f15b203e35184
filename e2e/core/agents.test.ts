import { randomUUID } from 'node:crypto';
import { existsSync, readFileSync, realpathSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { ThreadRequest } from '../../main/agents/threads/conversation-start.ts';
import { eventText, turnMetadata } from '../../main/conversation/events/session-event.ts';
import type { PlayedPlatform } from '../../standins/desktop/computer/platform.ts';
import type { RunningApplication } from '../../standins/desktop/driver/driver.ts';
import { test as plainTest } from '../application.ts';
import { accountOf, mainWindow, signedInWindow, signOut } from '../person.ts';
import { phoneOf } from '../phone.ts';

const MIKA = 'user_mika';

/** Mika has signed in, her computer has connected itself, and she has shared the agent's example project. */
const test = plainTest.extend('atWork', ({ start, services }) => async (platform: PlayedPlatform) => {
  const application = await start({ platform });
  const page = await signedInWindow(application);
  await expect.poll(async () => (await agentsStatus(page)).state).toBe('ready');
  const { project } = await runningDaemon(application);

  const sharing = page.evaluate(() => window.noriva.agents.addFolder());
  await application.desktop.getByLabel('Paths, one a line').fill(project);
  await application.desktop.getByRole('dialog').getByRole('button', { name: 'Share' }).click();
  expect((await sharing)?.map(({ label }) => label)).toEqual(['Noriva', 'tide-tables']);
  await expect.poll(async () => (await thisComputer(page))?.workspaces).toHaveLength(2);

  const { deviceId = '', workspaces } = (await thisComputer(page)) ?? {};
  const phone = phoneOf(services);
  return {
    application,
    page,
    phone,
    deviceId,
    project,
    /** As a page asks for it, with ids of its own choice. */
    thread: (words: string) =>
      ({
        provider: 'claude',
        workspaceId: workspaces?.[1]?.id,
        words,
        id: randomUUID(),
        requestId: randomUUID(),
        messageId: randomUUID(),
      }) satisfies ThreadRequest,
    toDo: () => readFileSync(join(project, 'docs/TODO.md'), 'utf8'),
    /** Answers once the agent waits for her. */
    async askFromPhone(text: string) {
      const conversation = { provider: 'claude', deviceId, workspaceId: workspaces?.[1]?.id, title: text };
      const { sessionId } = await phone.createAgentConversation(conversation);
      await phone.sendAgentMessage(sessionId, { clientMessageId: randomUUID(), text });
      return waitingRequest(page, sessionId);
    },
  };
});

const agentsStatus = (page: Page) => page.evaluate(() => window.noriva.agents.getStatus());
const coreStatus = (page: Page) => page.evaluate(() => window.noriva.core.getStatus());

async function thisComputer(page: Page) {
  const { devices, thisMacId } = await agentsStatus(page);
  return devices.find(({ deviceId }) => deviceId === thisMacId);
}

async function rowOf(page: Page, sessionId: string) {
  return (await coreStatus(page)).conversations.find((row) => row.sessionId === sessionId);
}

/** What the agent asks, once its conversation is on the needs-you list. */
async function waitingRequest(page: Page, sessionId: string) {
  await expect
    .poll(() => page.evaluate(() => window.noriva.needsYou.list()))
    .toContainEqual({ kind: 'conversation', sessionId, provider: 'claude' });
  const { id = '', taskId = '', payloadHash = '' } = (await rowOf(page, sessionId))?.request ?? {};
  return { sessionId, requestId: id, taskId, payloadHash };
}

/** What the conversation shows that the user said. */
async function wordsShown(page: Page, sessionId: string) {
  const conversation = await page.evaluate((id) => window.noriva.agents.getConversation(id), sessionId);
  if (!conversation || conversation.provider === 'tovra') return [];
  return conversation.messages.filter((message) => message.kind === 'user');
}

async function runningDaemon({ control }: RunningApplication) {
  await expect.poll(() => control('agentDaemon')).not.toBeNull();
  return (await control('agentDaemon')) ?? expect.unreachable();
}

function isAlive(pid: number): boolean {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}

test.for(['darwin', 'win32'] as const)(
  'on %s a thread changes a shared file once it is allowed to, is undone, and another finishes up across a sign-out',
  async (platform, { atWork, services, home }) => {
    const { application, page, phone, deviceId, project, thread, toDo, askFromPhone } =
      await atWork(platform);
    const listed = () => services.accountOf(MIKA).computers.find((each) => each.deviceId === deviceId);
    expect(existsSync(join(realpathSync(home), 'Noriva'))).toBe(true);
    await expect.poll(() => listed()?.boundLogin).toBe(MIKA);

    // The next folder is looked for where the last one was found.
    const sharingMore = page.evaluate(() => window.noriva.agents.addFolder());
    const dialog = application.desktop.getByRole('dialog', { name: 'Choose a folder for your agents' });
    expect(await dialog.getByLabel('Paths, one a line').inputValue()).toBe(project);
    await dialog.getByRole('button', { name: 'Cancel' }).click();
    expect(await sharingMore).toBeNull();

    const before = toDo();
    const autumn = thread('Add the autumn tides');
    expect(await page.evaluate((given) => window.noriva.agents.startThread(given), autumn)).toEqual({
      sessionId: autumn.id,
    });
    const asked = await waitingRequest(page, autumn.id);
    const { sessionId } = asked;
    await application.desktop.getByText('prevent-app-suspension').waitFor();
    expect(toDo()).toBe(before);
    await page.evaluate(
      ({ sessionId, requestId, payloadHash }) =>
        window.noriva.agents.answer(sessionId, requestId, { payloadHash, optionId: 'always' }),
      asked,
    );
    await expect.poll(async () => (await rowOf(page, sessionId))?.changes).toMatchObject({ added: 1 });
    expect(toDo()).toBe(`${before}- [x] Add the autumn tides\n`);
    await application.desktop.getByText('prevent-app-suspension').waitFor({ state: 'detached' });

    // What the daemon itself keeps: the permission for good, and the agent's own session.
    const [grant] = (await coreStatus(page)).grants;
    expect(grant).toMatchObject({
      conversationId: sessionId,
      folder: expect.stringContaining('tide-tables'),
    });
    await page.evaluate((id) => window.noriva.agents.revokeGrant(id), grant?.id ?? '');
    await expect.poll(async () => (await coreStatus(page)).grants).toEqual([]);
    expect(
      await page.evaluate((id) => window.noriva.agents.listComputerSessions(id), deviceId),
    ).toMatchObject([{ title: 'Add the autumn tides', folder: 'tide-tables' }]);

    // The agent's own history adds nothing to what the back end has.
    expect(await page.evaluate((id) => window.noriva.agents.refreshHistory(id), sessionId)).toBe('read');
    expect(await wordsShown(page, sessionId)).toMatchObject([{ text: autumn.words }]);

    await page.evaluate((id) => window.noriva.agents.openChange(id, 'docs/TODO.md'), sessionId);
    await application.desktop.getByText(join(realpathSync(project), 'docs/TODO.md')).waitFor();
    const preview = await page.evaluate(async ({ sessionId, taskId }) => {
      const covered = await window.noriva.agents.previewUndo(sessionId, taskId);
      await window.noriva.agents.undo(sessionId, taskId, covered?.scope);
      return covered;
    }, asked);
    expect([preview?.tasks, toDo()]).toMatchObject([[{ restore: 1 }], before]);

    const last = await askFromPhone('Add the winter tides');
    await signOut(page);
    await expect.poll(() => listed()?.signingOut).toBe(true);
    await phone.answerAgentRequest(last.requestId, { payloadHash: last.payloadHash, optionId: 'allow' });
    await expect.poll(listed).toBeUndefined();
    expect(toDo()).toContain('winter');
    await expect.poll(() => application.control('agentDaemon')).toBeNull();
  },
);

test('a daemon that is killed in a turn comes back, and a quit asks once and leaves none behind', async ({
  atWork,
}) => {
  const { application, page, phone, toDo, askFromPhone } = await atWork('darwin');
  const { desktop, control, exited } = application;
  const first = await runningDaemon(application);
  const { sessionId } = await askFromPhone('Add the spring tides');
  await desktop.getByRole('button', { name: 'Crash', exact: true }).click();
  await expect.poll(async () => (await rowOf(page, sessionId))?.outcome).toBe('unknown');
  const { pid, project } = await runningDaemon(application);
  expect(pid).not.toBe(first.pid);

  // The new one works: it asks a question and then for leave, writes an output and goes on in the background.
  const next = await askFromPhone('Ask which harbour, write a report and watch the data');
  const row = () => rowOf(page, next.sessionId);
  await phone.answerAgentRequest(next.requestId, {
    payloadHash: next.payloadHash,
    answers: { harbour: ['Almvik'] },
  });
  await expect.poll(async () => (await row())?.request?.kind).toBe('permission');
  const { id = '', payloadHash } = (await row())?.request ?? {};
  await phone.answerAgentRequest(id, { payloadHash, optionId: 'allow' });
  await expect.poll(row).toMatchObject({ running: false, inBackground: true, changes: { added: 2 } });
  expect([toDo().includes('(Almvik)'), existsSync(join(project, 'reports/work.md'))]).toEqual([true, true]);

  const quill = { name: 'quill', command: process.execPath, args: [] };
  await askFromPhone('Add the neap tides');
  expect(await page.evaluate((agent) => window.noriva.agents.addAcp(agent), quill)).toEqual({
    agents: [quill],
    restarted: false,
  });

  await control('orderAgentDaemon', 'Refuse to stop');
  await desktop.getByRole('button', { name: 'Refuse to stop', pressed: true }).waitFor();
  await control('quit');
  await control('quit');
  const question = desktop.getByRole('dialog', { name: 'Noriva is still working' });
  await question.getByText('Claude is working on Add the neap tides').waitFor();
  expect(isAlive(pid)).toBe(true);
  await question.getByRole('button', { name: 'Stop and Quit' }).click();
  expect(await exited).toBe(0);
  await expect.poll(() => isAlive(pid)).toBe(false);
});

test('a thread started just before a crash exists once, and its messages keep their order through an outage', async ({
  atWork,
  services,
  start,
}) => {
  const { application, page, thread } = await atWork('darwin');
  const { sessions, events } = services.accountOf(MIKA);
  const sessionsBefore = sessions.length;
  const tides = thread('Add the tides');
  const create = services.hold('POST /agents/desktop/conversations');
  await page.evaluate((given) => {
    const file = {
      kind: 'pasted',
      name: 'tides.csv',
      mime: 'text/csv',
      bytes: new Uint8Array([49]),
    } as const;
    void window.noriva.agents.startThread({ ...given, files: [file] });
  }, tides);
  await create.arrived;
  expect(await wordsShown(page, tides.id)).toMatchObject([{ text: tides.words, pending: true }]);
  await application.kill();
  create.release();

  const again = await mainWindow(await start({ platform: 'darwin' }));
  await accountOf(again).waitFor();
  await waitingRequest(again, tides.id);
  expect(services.accountOf(MIKA).sessions.slice(sessionsBefore)).toMatchObject([{ id: tides.id }]);
  expect(await wordsShown(again, tides.id)).toMatchObject([{ attachments: [{ name: 'tides.csv' }] }]);

  services.unplug();
  const later = ['Then the moon', 'Then the wind'];
  for (const words of later) {
    await again.evaluate(({ id, words }) => window.noriva.agents.send(id, words), { id: tides.id, words });
  }
  const waiting = async () => (await wordsShown(again, tides.id)).filter(({ goesAgain }) => goesAgain);
  await expect.poll(waiting).toHaveLength(2);
  services.plugIn();
  const arrived = () =>
    events[tides.id]
      ?.filter((event) => turnMetadata(event)?.role === 'user')
      .map(({ content }) => eventText(content));
  await expect.poll(arrived).toEqual([tides.words, ...later]);
  await expect.poll(waiting).toEqual([]);
});
