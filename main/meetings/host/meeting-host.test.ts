import { expect, test, vi } from 'vitest';
import { ACTIVE, hosting, REPORT } from './host.fixture.ts';

const ALWAYS_TOLD = ['meetings', 'endingNotice', 'appSettings', 'devices', 'words', 'appearance'];

test('tells each new helper how things stand, and a place for the pill only once', () => {
  const { host, helper, clock } = hosting();
  expect(host.sendDictation({ type: 'permissions' })).toBe(false);
  host.setLive(true);
  host.setPageInFront(true);
  host.setApp('zoom', 'always');
  host.placePill('left', 0.5);
  host.placePill('right', 7, Object.assign({ x: 0, y: 0, width: 8, height: 6 }, { id: 1 }));
  host.setEnabled(true);

  expect(helper().sent.map(({ type }) => type)).toEqual([...ALWAYS_TOLD, 'live', 'pageInFront', 'pillPlace']);
  expect(helper().sent).toContainEqual({ type: 'appSettings', apps: { zoom: 'always' } });
  const display = { x: 0, y: 0, width: 8, height: 6 };
  expect(helper().sent.at(-1)).toEqual({ type: 'pillPlace', edge: 'right', along: 1, display });

  host.setLive(false);
  helper().exit(1);
  clock.pass(5000);
  expect(helper().sent.map(({ type }) => type)).toEqual([...ALWAYS_TOLD, 'pageInFront']);
});

test('starts a helper that died again, ever later until one was ready, and not once it is unwanted', async () => {
  const { host, helper, runs, clock, events } = hosting();
  host.setEnabled(true);
  const crash = () => {
    helper().exit();
    const wait = clock.untilNext() ?? 0;
    clock.pass(wait);
    return wait;
  };
  expect([crash(), crash(), crash(), crash()]).toEqual([5000, 15_000, 60_000, 60_000]);
  await helper().say({ type: 'ready', capabilities: ['ring'] }, { type: 'status', active: ACTIVE });
  expect(host.status()).toMatchObject({ enabled: true, active: ACTIVE });
  expect(crash()).toBe(5000);
  expect(host.status()).toMatchObject({ enabled: false, active: null, finishing: false });
  expect(events.slice(-2)).toEqual([
    { type: 'helper', state: 'ready', capabilities: ['ring'] },
    { type: 'helper', state: 'exited' },
  ]);

  await runs[0]?.say({ type: 'ready' });
  expect(host.status().enabled).toBe(false);
  helper().exit();
  host.setEnabled(false);
  expect(clock.untilNext()).toBeUndefined();
});

test('a helper that the system refuses to start is tried again like one that died', () => {
  const spawn = vi.fn(() => {
    throw new Error('spawn Unknown system error -86');
  });
  const { host, clock } = hosting({ spawn });
  host.setEnabled(true);
  clock.pass(5000);
  expect([spawn.mock.calls.length, clock.untilNext()]).toEqual([2, 15_000]);
});

test('a helper that died comes back also when those who hear of it fail', () => {
  const fail = () => {
    throw new Error('a listener failed');
  };
  const { host, helper, runs, clock } = hosting({ dictation: { emit: fail } });
  host.setEnabled(true);
  host.onChange(fail);
  helper().exit(1);
  clock.pass(5000);
  expect(runs).toHaveLength(2);
});

test('a helper that is being stopped begins nothing, is killed after 12 s, and is followed by the next', async () => {
  const { host, helper, runs, clock } = hosting();
  host.setEnabled(true);
  await helper().say({ type: 'ready' }, { type: 'status', active: ACTIVE });
  await host.stop('prepare-update');
  const before = helper().sent.length;
  const stopped = host.stop();
  host.start();
  host.setLive(true);
  host.setEnabled(true);
  expect(helper().sent.slice(before)).toEqual([{ type: 'shutdown' }]);
  expect(host.status()).toMatchObject({ enabled: false, active: null });

  clock.pass(11_999);
  expect(helper().killed).toBe(false);
  clock.pass(1);
  await stopped;
  expect([helper().killed, runs.length]).toEqual([true, 1]);
  helper().exit();
  expect(runs).toHaveLength(2);
});

test('hands on sound, dictation and what was done in the panel, and answers settings with what is stored', async () => {
  const { host, helper, told, events } = hosting();
  host.setEnabled(true);
  await helper().say(
    { type: 'pcm', meetingId: 'm1', source: 'system', t: 1.5, data: 'AQI=' },
    { type: 'notesEdit', meetingId: 'm1', baseRev: 2, text: 'Friday' },
    { type: 'ask', meetingId: 'm1', requestId: 'r', question: ' When? ' },
    { type: 'dictationKey', action: 'toggle', t: 3 },
    { type: 'dictationKey', action: 'dance', t: 3 },
    { type: 'devices', microphone: 'headset', meetingAudio: 'app' },
    { type: 'appSetting', bundleId: 'zoom', setting: 'never' },
  );
  expect(told).toEqual([
    ['pcm', 'm1', 'system', 1.5, Buffer.from([1, 2])],
    ['editNotes', 'm1', 2, 'Friday'],
    ['ask', 'm1', 'r', 'When?', []],
  ]);
  expect(events).toEqual([{ type: 'dictationKey', action: 'toggle', t: 3 }]);
  expect(helper().sent.slice(-2)).toEqual([
    { type: 'devices', microphone: 'headset', meetingAudio: 'app' },
    { type: 'appSettings', apps: { zoom: 'never' } },
  ]);
});

test('a meeting is finishing from its end to its report, and its trouble is told once', async () => {
  const { host, helper, told } = hosting();
  host.setEnabled(true);
  await helper().say(
    { type: 'status', active: ACTIVE },
    { type: 'status', active: { ...ACTIVE, meetingId: 'm2' } },
  );
  expect(host.status().finishing).toBe(true);
  const deferred = { type: 'meetingDeferred', meetingId: 'm1', reason: 'disk_full' };
  await helper().say(deferred, deferred);
  expect(host.status().finishing).toBe(false);
  expect(helper().sent.at(-1)).toEqual({ type: 'notesOutcome', meetingId: 'm1', outcome: 'none' });

  const events = [
    { kind: 'healthChanged', detail: 'ok' },
    { kind: 'microphoneRebuilt', detail: 'silent' },
    { kind: 'systemAudioUnavailable', detail: 'words of a person' },
    { kind: 'microphoneRebuilt', detail: 'silent' },
    { kind: 'paused', detail: 'user' },
  ];
  await helper().say({ ...REPORT, events });
  expect(told.filter(([what]) => what === 'trouble')).toEqual([
    ['trouble', 'meetingDeferred:disk_full'],
    ['trouble', 'microphoneRebuilt:silent,systemAudioUnavailable'],
  ]);
});
