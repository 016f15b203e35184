import { beforeEach, describe, expect, it } from 'vitest';
import type { QuarroApi } from '../../../../main/account/back-end/back-end-client.ts';
import { AUTOMATION_TRIGGER } from '../../../../main/agents/automations/automation.ts';
import { recordOf } from '../../../../main/base/values/stored-values.ts';
import type { MemoryMutation } from '../../../../main/library/settings/ai-memory.ts';
import { namedId } from '../../accounts/named-id.ts';
import { network } from '../../network.ts';
import { JONAS, MIKA, type Setting, startSetting } from '../client.fixture.ts';

let setting: Setting;
let mika: QuarroApi;
let jonas: QuarroApi;

beforeEach(async () => {
  setting = await startSetting();
  mika = setting.clientOf(MIKA);
  jonas = setting.clientOf(JONAS);
});

it('lists everybody, page by page', async () => {
  // Persons 0 to 200 are created one after another, so the last name also shows that the pages are
  // joined in order.
  for (let place = 0; place < 201; place += 1) await jonas.createPerson({ displayName: `Person ${place}` });
  const names = (await jonas.listPersons()).map(({ displayName }) => displayName);
  expect([names.length, names.at(-1)]).toEqual([201, 'Person 200']);
});

describe('two accounts', () => {
  it('are connected when both have asked', async () => {
    const id = await mika.discoverUser('jonas@weber.example');
    expect(id).toBe(JONAS);
    // Jonas can be found by his email address before he can receive anything. Requests to him fail
    // until ensureUser has made his user record.
    await expect(mika.requestContact(JONAS)).rejects.toThrow('422 RECIPIENT_CANNOT_RECEIVE');
    await jonas.ensureUser();
    await mika.requestContact(JONAS);
    expect((await jonas.listContacts()).contacts).toMatchObject([
      { status: 'pending', requestDirection: 'incoming' },
    ]);
    // There is no separate call to accept: the request in the other direction turns the pending
    // one into an accepted one.
    await jonas.requestContact(MIKA);
    expect((await mika.listContacts()).contacts).toContainEqual(
      expect.objectContaining({ contactUserId: JONAS, status: 'accepted' }),
    );
  });

  it('are connected too when only the example account’s story has the other one', async () => {
    await mika.requestContact('user_nadia');
    expect((await mika.listContacts()).contacts).toContainEqual(
      expect.objectContaining({ contactUserId: 'user_nadia', status: 'accepted' }),
    );
  });

  it('hand each other a task, which arrives once', async () => {
    await jonas.ensureUser();
    const recipientPersonId = namedId('person Jun Aoyama');
    const packet = {
      title: 'Water the plants',
      recipientPersonId,
      payload: { message: 'Please' },
      idempotencyKey: 'k',
    };
    // Jonas has a user record by now, but the person in Mika's account isn't linked to him yet, so
    // the packet has nobody to go to.
    await expect(mika.sendContextPacket(packet)).rejects.toThrow('422 RECIPIENT_CANNOT_RECEIVE');
    await mika.linkPerson(recipientPersonId, JONAS);
    await mika.sendContextPacket(packet);
    // The same idempotencyKey comes twice, as when a request is repeated after a lost answer. The
    // second one must not make another delivery.
    await mika.sendContextPacket(packet);
    const [delivery, ...others] = await jonas.listPacketDeliveries();
    expect(others).toEqual([]);
    // Accepting turns the delivery into an item of the inbox and takes it off the list of
    // deliveries.
    await jonas.resolvePacketDelivery(delivery?.id ?? '', 'accept');
    expect(await jonas.syncInboxItems('')).toMatchObject([{ title: 'Water the plants' }]);
    expect(await jonas.listPacketDeliveries()).toEqual([]);
  });

  it('can’t be linked to two people', async () => {
    await expect(mika.linkPerson(namedId('person Priya Nair'), 'user_elin')).rejects.toThrow('409');
  });
});

it('counts each observation once, and tells which it can’t read', async () => {
  const good = { eventId: 'good', kind: 'input', occurredAtMs: 1 };
  const clockProbe = { probeId: 'probe', clockId: 'clock', sentMonotonicMs: 5 };
  await mika.recordingTimeline([good]);
  // An observation that comes again is still acknowledged, though it is stored once. The bad one
  // lacks its kind and time, and is named as rejected without failing the good one beside it.
  expect(await mika.recordingTimeline([good, { eventId: 'bad' }], clockProbe)).toEqual({
    acceptedEventIds: ['good'],
    rejectedEventIds: ['bad'],
    clockProbe: { probeId: 'probe', serverAtMs: setting.clock.now() },
  });
  expect(Object.keys(setting.services.accountOf(MIKA).observations)).toEqual(['good']);
});

it('saves the memory only on its newest version, and forgets it in portions', async () => {
  const { versionId, about } = await mika.getMemory();
  const change: MemoryMutation = {
    intent: 'save_view',
    baseVersionId: versionId ?? '',
    view: 'about',
    parts: [...about, { content: 'x' }],
  };
  expect((await mika.patchMemory(change)).about).toHaveLength(about.length + 1);
  // The first save made a new version, so the same change now rests on an old one and is refused.
  await expect(mika.patchMemory(change)).rejects.toThrow('409');

  // A null cursor starts the clearing. The cursor in the answer has to be handed back to go on,
  // and the scan is complete only after the second portion.
  const first = await mika.patchMemory({ intent: 'clear_recordings', cleanupCursor: null });
  expect(first.cleanup?.nextCursor).toBeDefined();
  const last = await mika.patchMemory({
    intent: 'clear_recordings',
    cleanupCursor: first.cleanup?.nextCursor ?? null,
  });
  expect(last).toMatchObject({ recent: [], cleanup: { legacyScanComplete: true } });
});

it('connects another service once the user has agreed in the browser', async () => {
  const { authorizationUrl = '', connectionId } = await mika.authorizeConnector('slack');
  const state = async () => (await mika.connectorStatus('slack', connectionId)).state;
  expect(await state()).toBe('connecting');
  expect(await (await network.fetch(authorizationUrl)).text()).toContain('Slack');
  // The POST to the page stands for the user's consent. The connection was made as connecting and
  // counts as connected only from here on.
  await network.fetch(authorizationUrl, { method: 'POST' });
  expect(await state()).toBe('connected');
  const { connectors, nextCursor, totalItems } = await mika.listConnectors({ limit: 10 });
  // The next cursor is the place of the first connector not yet listed, as text: after ten from
  // place 0 it is '10'.
  expect([connectors.length, nextCursor]).toEqual([10, '10']);
  expect(totalItems).toBeGreaterThan(20);
  await mika.disconnectConnector('slack', connectionId);
  expect(await state()).toBe('not_connected');
});

it.each([false, true])(
  'lists the rings of an account, also when the answer is wrapped: %s',
  async (isWrapped) => {
    setting.services.accountOf(MIKA).wrapsRingAnswers = isWrapped;
    expect(await mika.listBoundRings()).toEqual([{ mac: 'C4:7E:12:9A:03:5F', name: 'Mika’s ring' }]);
    const query = { userId: MIKA, deviceId: 'd', sn: 'NR2-084213' };
    expect(await mika.ringBindStatus(query)).toMatchObject({ isBinding: true });
    // The query still names Mika, so the answer must follow the account of the client that asks,
    // not the userId in the query.
    expect(await jonas.ringBindStatus(query)).toEqual({ isBinding: false });
  },
);

it('runs an automation on request, and three at most after each session', async () => {
  const [friday] = await mika.listAutomations();
  const sessionId = await mika.tryAutomation(friday?.id ?? '');
  // The run needs time on the clock to succeed. The empty object in the list below matches an
  // earlier run, which comes after the new one.
  setting.clock.pass(10_000);
  expect(await mika.listAutomationRuns(friday?.id ?? '')).toMatchObject([
    { sessionId, status: 'succeeded' },
    {},
  ]);

  const after = { prompt: 'Say thanks', timezone: 'Asia/Tokyo', trigger: AUTOMATION_TRIGGER } as const;
  await mika.createAutomation(after);
  await mika.createAutomation(after);
  // Mika's account has one automation of this kind from the start, so the two above reach the
  // limit of three. One with a recurrence doesn't count towards it and is still accepted below.
  await expect(mika.createAutomation(after)).rejects.toThrow('409 automation_limit');
  const daily = await mika.createAutomation({
    prompt: 'Hi',
    timezone: 'Asia/Tokyo',
    recurrence: 'daily:09:00',
  });
  // Nine in the morning in Tokyo, nine hours ahead of UTC, is midnight UTC of the same date.
  expect(recordOf(daily).nextRunAt).toBe('2026-10-06T00:00:00.000Z');
});

it('runs an automation when it is due, unless it is paused', async () => {
  const asked = { prompt: 'Hi', timezone: 'Asia/Tokyo' };
  const daily = await jonas.createAutomation({ ...asked, recurrence: 'daily:09:00' });
  // A time without an offset is read in the automation's own time zone: 08:00 on 6 October in
  // Tokyo is 23:00 UTC on the 5th, within the day that passes below.
  await jonas.createAutomation({ ...asked, at: '2026-10-06T08:00:00' });
  const paused = await jonas.createAutomation({ ...asked, recurrence: 'daily:09:00' });
  await jonas.setAutomationActive(paused.id, false);
  // One day holds exactly one nine o'clock. So the daily automation runs once and moves on to 7
  // October, the single one is completed with no next run, and the paused one has none.
  setting.clock.pass(24 * 60 * 60 * 1000);
  expect(await jonas.listAutomations()).toMatchObject([
    { lastRun: { status: 'running' }, status: 'active', nextRunAt: '2026-10-07T00:00:00.000Z' },
    { lastRun: { status: 'running' }, status: 'completed', nextRunAt: null },
    { lastRun: null },
  ]);
  expect(await jonas.listAutomationRuns(daily.id)).toHaveLength(1);
});

it('runs what waits for a session when its first notes are written', async () => {
  const { sessions, transcriptions } = setting.services.accountOf(MIKA);
  const sessionId = sessions.find(({ state }) => !state.summaryArtifact)?.id ?? '';
  // Both transcriptions are due at once and belong to the same session, yet only one run may come
  // of them.
  transcriptions.push({ sessionId, dueAt: 0 }, { sessionId, dueAt: 0 });
  expect(await mika.listSessionAutomationRuns(sessionId)).toMatchObject([
    { title: 'What did I promise?', status: 'running' },
  ]);
});

it('offers its own dictation settings only to an account that has none', async () => {
  const own = { cleanup: 'none', languages: 'auto', historyDays: 7, keepAudio: false };
  expect(await jonas.putDictationSettings({ ...own, fillOnly: true })).toEqual(own);
  // The account has its own values by now, so the offer of one day loses to the seven that are
  // kept. Without fillOnly, the same value wins.
  expect(await jonas.putDictationSettings({ ...own, historyDays: 1, fillOnly: true })).toEqual(own);
  expect(await jonas.putDictationSettings({ historyDays: 1 })).toEqual({ ...own, historyDays: 1 });
});
