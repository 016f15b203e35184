import { randomUUID } from 'node:crypto';
import { describe, expect, test } from 'vitest';
import { StaleSessionError } from '../../account/sign-in/sign-in-errors.ts';
import { deferred } from '../../base/deferred.ts';
import { found, refusal } from '../../library/library.fixture.ts';
import { type AgentWork, HALYARD, HERE, SITE, startAgentWork } from '../agent-work.fixture.ts';
import { type ConversationStart, createConversationStarter, HAND_OFF } from './conversation-starter.ts';
import { moveToFolder } from './move-to-folder.ts';

const CREATES = /^POST \/agents\/\w+\/conversations$/;
const RECENT = { path: '/work/site', label: 'site' };
const TODO = { id: 't', title: 'Tides' };

/** The starter of a computer whose last conversation was in this folder, or that had none. */
function starterAfter({ starting, library }: AgentWork, last?: string) {
  return createConversationStarter({
    ...starting,
    library: { ...library, lastAgentWorkspace: async () => last },
  });
}

describe('the folder', () => {
  test('of a first conversation is where the agent worked lately, which must be shared first', async () => {
    const work = await startAgentWork();
    const { folders, bodiesTo } = work;
    const { start } = starterAfter(work);
    await start({ provider: 'claude' });
    folders.recent.mockResolvedValue(RECENT);
    expect(await start({ provider: 'claude' })).toEqual({
      needsFolder: { provider: 'claude', folders: [], detected: RECENT },
    });
    await start({ provider: 'claude', todo: TODO });
    folders.read.mockResolvedValue([{ ...RECENT, isDefault: false }]);
    folders.idOf.mockReturnValue(SITE.id);
    await start({ provider: 'claude' });
    expect(bodiesTo(CREATES).map(({ workspaceId }) => workspaceId)).toEqual([
      HALYARD.id,
      HALYARD.id,
      SITE.id,
    ]);
  });

  test('is left to the back end when a remembered one is gone, but not when a picked one is', async () => {
    const work = await startAgentWork();
    const { start } = starterAfter(work, 'gone');
    expect(await start({ provider: 'codex' })).toHaveProperty('sessionId');
    await expect(start({ provider: 'codex', chosen: 'gone' })).rejects.toThrow(
      "Couldn't start the thread. Try again.",
    );
    expect(work.bodiesTo(CREATES).map(({ workspaceId }) => workspaceId)).toEqual(['gone', undefined, 'gone']);
  });

  test.for([
    [4_000, { sessionId: expect.any(String) }],
    [11_000, { needsFolder: { provider: 'claude', folders: [] } }],
  ] as const)('that is shared on the way and confirmed after %i ms', async ([delay, outcome]) => {
    const { conversations, folders, clock } = await startAgentWork();
    folders.choose.mockResolvedValue(RECENT.path);
    const confirmedAt = clock.now() + delay;
    folders.idOf.mockImplementation(() => (clock.now() >= confirmedAt ? SITE.id : undefined));
    let started: unknown;
    void conversations.startIn('claude', null).then((answer) => (started = answer));
    const next = () => {
      clock.pass(clock.untilNext() ?? 0);
      return started;
    };
    await expect.poll(next, { interval: 1 }).toEqual(outcome);
  });

  test('that a page names must be shared already, or have been found for it', async () => {
    const work = await startAgentWork();
    const { folders } = work;
    const { start, startIn } = starterAfter(work);
    folders.idOf.mockReturnValue(SITE.id);
    folders.read.mockResolvedValue([{ path: '/work/shared', label: 'shared', isDefault: true }]);
    folders.recent.mockResolvedValue(RECENT);
    await start({ provider: 'claude' });
    // The agent has worked elsewhere since that offer.
    folders.recent.mockResolvedValue({ path: '/work/newer', label: 'newer' });

    await expect(startIn('claude', '/')).rejects.toThrow('That folder is not there any more.');
    const named = [RECENT.path, '/work/newer', '/work/shared'];
    for (const path of named) expect(await startIn('claude', path)).toHaveProperty('sessionId');
    expect(folders.use.mock.calls.flat()).toEqual(named);
  });

  test('is not shared when the user cancels, or when no daemon of this application would hear of it', async () => {
    const { conversations, folders, status } = await startAgentWork();
    expect([await conversations.startIn('claude', null), await conversations.shareFolder()]).toEqual([
      null,
      false,
    ]);
    folders.heldElsewhere.mockReturnValue(true);
    await expect(conversations.startIn('claude', '/a')).rejects.toThrow('Another Noriva desktop is running');
    status.thisMacId = undefined;
    await expect(conversations.startIn('claude', '/a')).rejects.toThrow('Connect this computer first.');
    expect(folders.use).not.toHaveBeenCalled();
  });
});

test('a to-do goes by its id, and whole where there is a parent', async () => {
  const { conversations, chat, bodiesTo } = await startAgentWork();
  await conversations.start({ provider: 'claude', chosen: HAND_OFF, todo: TODO, requestId: 'one' });
  await conversations.start({
    provider: 'claude',
    chosen: SITE.id,
    todo: TODO,
    parent: chat,
    requestId: 'two',
  });
  const common = { provider: 'claude', deviceId: HERE };
  expect(bodiesTo(CREATES)).toEqual([
    { ...common, clientRequestId: 'one', chooseFolder: {}, todoId: 't', title: 'Tides' },
    { ...common, clientRequestId: 'two', workspaceId: SITE.id, todo: TODO, parent: chat },
  ]);
});

test.each([
  ['', undefined],
  [' under the id that its page chose', randomUUID()],
])('a fresh conversation%s can be opened before the back end has told of it', async (_, id) => {
  const { conversations, library, meddle, line } = await startAgentWork();
  const fetched = deferred();
  meddle(/^GET \/sessions\/[\w-]{36}$/, (_, pass) => fetched.promise.then(pass));
  const started = await conversations.start({ provider: 'codex', chosen: SITE.id, id });
  const shown = 'sessionId' in started && (await library.getAgentConversation(started.sessionId));
  fetched.resolve();
  await line.quiet();
  expect(shown).toMatchObject({ title: 'Codex', workspaceLabel: SITE.label, messages: [] });
});

test('a conversation that was written in before its start was answered keeps its name', async () => {
  const { conversations, library, sends, meddle } = await startAgentWork();
  const id = randomUUID();
  meddle(CREATES, async (_, pass) => {
    const answer = await pass();
    await library.syncAll();
    await sends.send(id, 'Count the boats', { accepted: true });
    await library.syncAll();
    return answer;
  });
  await conversations.start({ provider: 'codex', chosen: SITE.id, id });
  expect(await library.getAgentConversation(id)).toMatchObject({ title: 'Count the boats' });
});

test.for<[ConversationStart, string, unknown]>([
  [{ provider: 'claude' }, 'workspace_required', { needsFolder: { provider: 'claude', folders: [] } }],
  [
    { provider: 'claude', computer: 'device-mini' },
    'workspace_required',
    expect.stringContaining("hasn't shared a folder yet"),
  ],
  [{ provider: 'claude' }, 'no_device', 'Set up agents on a computer first.'],
  [{ provider: 'tovra' }, 'NOT_IN_BETA', 'Tovra is not available for this account yet.'],
  [{ provider: 'tovra' }, 'workspace_required', "Couldn't start the thread. Try again."],
])('%o refused with %s', async ([start, code, outcome]) => {
  const { conversations, meddle } = await startAgentWork();
  meddle(CREATES, () => refusal(400, code));
  expect(await conversations.start(start).catch(({ message }) => message)).toEqual(outcome);
});

test('what is made under a former sign-in stays out of the library', async () => {
  const { conversations, library, signIn, meddle } = await startAgentWork();
  const before = await library.listAgentConversations();
  meddle(CREATES, (_, pass) => {
    signIn.generation += 1;
    return pass();
  });
  await expect(conversations.start({ provider: 'claude' })).rejects.toThrow(StaleSessionError);
  expect(await library.listAgentConversations()).toHaveLength(before.length);
});

test('two clicks on a folder move a conversation once', async () => {
  const { starting, library, chat, wordsIn } = await startAgentWork();
  const move = () => moveToFolder({ ...starting, locale: () => 'en-GB' }, chat, SITE.id);
  const moved = await move();
  expect(await move()).toBe(moved);
  expect(wordsIn(moved)).toEqual(['Carry on here in halyard-site, from the conversation so far.']);
  expect(found(await library.getAgentConversation(moved))).toMatchObject({ workspaceId: SITE.id });
});
