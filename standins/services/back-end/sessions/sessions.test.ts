import { beforeEach, expect, it } from 'vitest';
import type { QuarroApi } from '../../../../main/account/back-end/back-end-client.ts';
import { SYNC_FROM_START } from '../../../../main/account/back-end/sessions.ts';
import { JONAS, MIKA, type Setting, startSetting } from '../client.fixture.ts';

let setting: Setting;
let jonas: QuarroApi;

beforeEach(async () => {
  setting = await startSetting();
  jonas = setting.clientOf(JONAS);
});

it('pages what changed under one mark, and gives what changes meanwhile to the next pull', async () => {
  for (let place = 0; place < 102; place += 1) await jonas.createChatSession(`key ${place}`);
  const first = await jonas.syncSessions(SYNC_FROM_START);
  const [oldest] = first.sessions;
  await jonas.renameSession(oldest?.id ?? '', 'Renamed');
  const second = await jonas.syncSessions(SYNC_FROM_START, first.nextCursor);

  expect(first.sessions).toHaveLength(100);
  expect(second.sessions).toHaveLength(2);
  expect(second.nextCursor).toBeUndefined();
  expect(second.syncHighWaterMark).toBe(first.syncHighWaterMark);
  const next = await jonas.syncSessions(first.syncHighWaterMark);
  expect(next.sessions).toEqual([expect.objectContaining({ id: oldest?.id, title: 'Renamed' })]);
  expect((await jonas.syncSessions(next.syncHighWaterMark)).sessions).toEqual([]);
});

it('makes one session for a key, and another id for one that is taken', async () => {
  const made = await jonas.createChatSession('key', undefined, 'wanted');
  expect(made.id).toBe('wanted');
  expect((await jonas.createChatSession('key', undefined, 'wanted')).id).toBe('wanted');
  expect((await jonas.createChatSession('other', undefined, 'wanted')).id).not.toBe('wanted');

  const recording = {
    title: 'Meeting',
    description: '',
    audioId: 'a',
    startTime: 0,
    durationMillis: 1,
  };
  await expect(
    jonas.createRecordingSession({ ...recording, idempotencyKey: 'never made', adoptOnly: true }),
  ).rejects.toThrow('404 SESSION_NOT_FOUND');
});

it('deletes what it can', async () => {
  const ids: string[] = [];
  for (const key of ['a', 'b', 'c']) ids.push((await jonas.createChatSession(key)).id);
  setting.services.accountOf(JONAS).locked.push(ids[1] ?? '');
  const results = await jonas.deleteSessions([...ids, 'unknown']);
  expect(results.map(({ status }) => status)).toEqual([200, 403, 200, 404]);
  expect((await jonas.syncSessions(SYNC_FROM_START)).sessions.map(({ id }) => id)).toEqual([ids[1]]);
});

it('keeps the furthest place that was read', async () => {
  const { id } = await jonas.createChatSession('key');
  await jonas.markRead(id, '2026-10-05T10:00:00.000Z');
  expect(await jonas.markRead(id, '2026-10-05T09:00:00.000Z')).toEqual({
    readThrough: '2026-10-05T10:00:00.000Z',
  });
});

it('changes the main chat only from the one that the device knows', async () => {
  const { session, mainChat } = await jonas.ensureMainChat();
  expect((await jonas.ensureMainChat()).session.id).toBe(session.id);
  const { id } = await jonas.createChatSession('other');
  await expect(jonas.setMainChat(id, 'another')).rejects.toThrow('409');
  expect(await jonas.setMainChat(id, session.id)).toMatchObject({ previous: mainChat, changed: true });
  expect((await jonas.getUserSettings()).mainChat?.sessionId).toBe(id);

  const [recording] = setting.services.accountOf(MIKA).sessions;
  await expect(setting.clientOf(MIKA).setMainChat(recording?.id ?? '')).rejects.toThrow('422');
});

it('shares a session, and its sound only when it has any', async () => {
  const { id } = await jonas.createChatSession('key');
  const link = await jonas.shareSession(id, {});
  expect(link).toMatchObject({ transcript: true, audio: false, audioOffered: false });
  await expect(jonas.shareSession(id, { audio: true })).rejects.toThrow('AUDIO_NOT_OFFERED');
  expect((await jonas.shareSession(id, { transcript: false })).url).toBe(link.url);
  await jonas.stopSharing(id);
  expect((await jonas.getSession(id)).state).not.toHaveProperty('share');
});

it('takes three tags an item, and says which had no room', async () => {
  await jonas.applyItemTags('session', ['a'], { add: ['One', 'Two', 'Three'] });
  const { items, overflowed } = await jonas.applyItemTags('session', ['a', 'b'], { add: ['Four'] });
  expect(items.map(({ tags }) => tags)).toEqual([['One', 'Two', 'Three'], ['Four']]);
  expect(overflowed).toEqual(['a']);
  await jonas.removeItemTag('session', 'two');
  expect((await jonas.syncItemTags(SYNC_FROM_START)).items.find(({ id }) => id === 'a')?.tags).toEqual([
    'One',
    'Three',
  ]);
});
