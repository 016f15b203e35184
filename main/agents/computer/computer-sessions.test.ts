import { expect, test, vi } from 'vitest';
import { MIKA, startSetting } from '../../../standins/services/back-end/client.fixture.ts';
import { CoreUnavailableError } from '../daemon/core-errors.ts';
import type { DesktopCore } from '../daemon/desktop-core.ts';
import { createComputerSessions } from './computer-sessions.ts';

const HERE = 'device-macbook';
const ROW = {
  provider: 'codex',
  threadId: 't',
  title: 'Own',
  workspaceId: 'folder-site',
  lastActive: 7,
} as const;
/**
 * What the back end lists for this computer, so these titles show that the daemon's answer was not
 * used.
 */
const LISTED = ['Read tide tables from the open data set', 'Replace the old fonts'];

async function withDaemon(ask: DesktopCore['ask']) {
  const { clientOf } = await startSetting();
  const add = vi.fn();
  const api = clientOf(MIKA);
  const signIn = { generation: 1 };
  const generation = () => signIn.generation;
  const deps = { api, library: { add }, core: { ask }, thisComputer: () => HERE, generation };
  return { sessions: createComputerSessions(deps), add, api, signIn };
}

// The daemon's second row names no thread and is dropped. A refusal and a rejection must both lead
// to the back end's list.
test.each<[string, DesktopCore['ask'], string[]]>([
  ['answers', async () => ({ ok: true, result: { sessions: [ROW, { title: 'No thread' }] } }), ['Own']],
  ['is too slow', async () => ({ ok: false, code: 'timeout' }), LISTED],
  ['is stopped', () => Promise.reject(new CoreUnavailableError()), LISTED],
])('this computer’s sessions are listed when its daemon %s', async (_name, ask, titles) => {
  const listed = await (await withDaemon(ask)).sessions.list(HERE);
  expect(listed.map(({ title }) => title)).toEqual(titles);
  // `ROW` has no start of its own, so its `lastActive` of 7 serves as `startedAt`.
  for (const row of listed) expect(row).toMatchObject({ deviceId: HERE, startedAt: row.lastActive });
});

test('a session that is opened twice is one conversation, under a title of whole characters', async () => {
  const { sessions, add } = await withDaemon(vi.fn());
  vi.spyOn(console, 'error').mockReturnValue();
  // 99 letters and two waves are 101 code points but 103 UTF-16 units. The cut at 100 code points
  // keeps one wave whole, where a cut at 100 units would split it.
  const session = { ...ROW, deviceId: HERE, title: `${'a'.repeat(99)}🌊🌊`, startedAt: 5 };
  const { sessionId } = await sessions.open(session);
  expect(await sessions.open(session)).toEqual({ sessionId });
  expect(add.mock.lastCall).toMatchObject([
    { id: sessionId, title: `${'a'.repeat(99)}🌊`, state: { startedAt: 5 } },
  ]);
  await expect(sessions.open({ ...session, threadId: 'u', workspaceId: 'gone' })).rejects.toThrow(
    "Couldn't open",
  );
});

test('a session that is opened as its account leaves is not listed for the next one', async () => {
  const { sessions, add, api, signIn } = await withDaemon(vi.fn());
  vi.spyOn(console, 'error').mockReturnValue();
  const { getSession } = api;
  // Moves the generation after the session has been fetched but before `open` compares it, so only
  // that comparison can keep `add` from being called.
  api.getSession = async (id) => {
    const session = await getSession(id);
    signIn.generation += 1;
    return session;
  };
  await expect(sessions.open({ ...ROW, deviceId: HERE, startedAt: 5 })).rejects.toThrow("Couldn't open");
  expect(add).not.toHaveBeenCalled();
});
