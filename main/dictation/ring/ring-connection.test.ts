/*
 * Drives a ring connection through a clock moved by hand and reports made up in the helper's
 * place, and checks what the page would show, which commands go out and which notices are raised.
 * Each connection test starts from `connecting`, which has the helper start and lets the first
 * connect go out. From there a test reports states under the generation of an attempt, passes time
 * and reads the result as one short string. The last test asks answerRingAuth directly, without a
 * connection.
 */
import { setImmediate as settled } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { QuarroApiError } from '../../account/back-end/quarro-api-error.ts';
import { createHandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import { answerRingAuth } from './ring-auth.ts';
import { createRingConnection, type RingConnectionDeps } from './ring-connection.ts';
import { RING_RECONNECT_WINDOW_MS, type RingNotice } from './ring-link.ts';
import type { RingEventOf } from './ring-messages.ts';

const AUTH_REQUEST: RingEventOf<'ringAuthRequired'> = {
  type: 'ringAuthRequired',
  generation: 'g1',
  userId: 'mika',
  sn: 'sn',
  mac: 'mac',
  deviceId: 'ring',
};

/**
 * Returns with one connect sent and no report on it yet, so a test must call `link` or `report` to
 * go further. Overrides replace single dependencies before the connection is made.
 */
async function connecting(overrides: Partial<RingConnectionDeps> = {}) {
  const clock = createHandClock();
  // The connection gets this same object at each reading, so a test can change a preference in
  // place and then call sync.
  const prefs = { enabled: true, deviceId: 'ring' };
  const sent: string[] = [];
  const notices: RingNotice[] = [];
  const ring = createRingConnection({
    ...clock,
    platform: 'darwin',
    allowed: () => true,
    prefs: () => prefs,
    // Standby is written with its flag, the others by action alone. push gives the new length, so
    // every command counts as taken.
    send: (command) =>
      sent.push(command.action === 'standby' ? `standby ${command.enabled}` : command.action) > 0,
    holder: () => ({ known: true, you: true }),
    busy: () => false,
    prepare: async () => 'ready',
    authorize: async () => ({ bindKey: 'key' }),
    // Changes without a notice are dropped here; the tests read the settings themselves.
    changed: (_, notice) => notice && notices.push(notice),
    log: () => undefined,
    ...overrides,
  });
  // Calling it again after an exit stands for a new helper.
  const helperStarts = () =>
    ring.handle({ type: 'helper', state: 'ready', capabilities: ['ringDictationV1'] });
  /** Of the last connect, unless another is named. */
  const report = (
    state: RingEventOf<'ringStatus'>['state'],
    reason?: string,
    attempt = ring.settings().attempts,
  ) => ring.handle({ type: 'ringStatus', generation: `g${attempt}`, state, reason });

  // Moving the clock fires what is due, but preparing and authorizing go through promises. Waiting
  // for setImmediate lets those finish before the test looks.
  async function pass(milliseconds = 0): Promise<void> {
    clock.pass(milliseconds);
    await settled();
  }

  function link(): void {
    report('connecting');
    report('ready');
  }

  // Joins status and reason, as in "paused sleeping"; without a reason the status stands alone.
  function stands(): string {
    const { status, reason } = ring.settings();
    return reason ? `${status} ${reason}` : status;
  }

  helperStarts();
  await pass();
  return { ring, clock, prefs, sent, notices, helperStarts, report, pass, link, stands };
}

test('after a loss it tries at growing intervals for five minutes, and tells of the outage once', async () => {
  const { ring, clock, sent, notices, report, pass, link, stands } = await connecting();
  link();
  const lostAt = clock.now();
  // In seconds, each measured from the moment of the loss report to the announced retry.
  const waits: number[] = [];
  while (ring.settings().status !== 'paused') {
    report('disconnected', 'not_found');
    // A second report of the same loss must not take another step: the intervals below grow once
    // for each round.
    report('disconnected', 'timeout');
    const wait = (ring.settings().nextRetryAt ?? 0) - clock.now();
    waits.push(wait / 1000);
    // Stops at the end of the window if the next retry lies beyond it. The waits up to the eighth
    // 30 add up to 277 seconds, so the last round passes 23 seconds instead of 30.
    await pass(Math.min(wait, lostAt + RING_RECONNECT_WINDOW_MS - clock.now()));
    // In the last round this comes after the window has closed, and must not bring the connection
    // back to life.
    report('connecting');
  }
  expect(waits).toEqual([0, 2, 5, 10, 20, ...Array(9).fill(30)]);
  expect([stands(), sent.at(-1), clock.untilNext()]).toEqual([
    'paused retry_timeout',
    'disconnect',
    undefined,
  ]);

  ring.retry();
  await pass();
  link();
  // Fourteen failed rounds raise one 'disconnected', and the new link one 'reconnected'.
  expect([stands(), notices]).toEqual(['ready', ['disconnected', 'reconnected']]);
});

// The reason decides more than the state does: of the two 'blocked' reports, 'rejected_3' is
// retried until the window ends while 'ownership_conflict' stays blocked. A recording that keeps
// the ring busy keeps its own reason at the end instead of 'retry_timeout'.
test.each([
  ['blocked', 'rejected_3', 'reconnecting rejected_3', 'paused retry_timeout'],
  ['blocked', 'ownership_conflict', 'blocked ownership_conflict', 'blocked ownership_conflict'],
  ['disconnected', 'bluetooth_off', 'paused bluetooth_off', 'paused retry_timeout'],
  ['preparing', 'busy_recording', 'preparing busy_recording', 'paused busy_recording'],
] as const)('%s with %s stands as "%s", and in the end as "%s"', async (state, reason, first, last) => {
  const { report, pass, stands } = await connecting();
  report('connecting');
  report(state, reason);
  expect(stands()).toBe(first);
  await pass(RING_RECONNECT_WINDOW_MS);
  expect(stands()).toBe(last);
});

type Connecting = Awaited<ReturnType<typeof connecting>>;

// Each row holds what goes away, how it leaves, how the connection stands meanwhile, and how it
// comes back.
test.each<[string, (at: Connecting) => void, string, (at: Connecting) => void]>([
  [
    'Bluetooth',
    (at) => at.report('disconnected', 'bluetooth_off'),
    'paused bluetooth_off',
    (at) => at.report('disconnected', 'bluetooth_restored'),
  ],
  [
    'the helper',
    (at) => at.ring.handle({ type: 'helper', state: 'exited' }),
    'paused helper_unavailable',
    (at) => at.helperStarts(),
  ],
  ['the system', (at) => at.ring.suspend(true), 'paused sleeping', (at) => at.ring.suspend(false)],
])(
  'it waits while %s is away, and connects when it is back, however late',
  async (_, leave, meanwhile, comeBack) => {
    // One absence is shorter than the reconnect window and the other twice as long, so that the
    // return must also work once the budget for retries is spent.
    for (const away of [1_000, 2 * RING_RECONNECT_WINDOW_MS]) {
      const at = await connecting();
      at.link();
      leave(at);
      // A sync in between must neither connect nor change the reason shown.
      at.ring.sync();
      expect(at.stands()).toBe(meanwhile);
      await at.pass(away);
      comeBack(at);
      await at.pass();
      at.link();
      // Two attempts mean the first connect and one more: none was spent while the thing was away.
      expect([at.stands(), at.ring.settings().attempts]).toEqual(['ready', 2]);
    }
  },
);

// An outage is opened only where this computer is the holder, so even repeated exits raise no
// notice here.
test('a computer whose ring another one has loses none when its helper ends', async () => {
  const { ring, notices, stands, helperStarts, pass } = await connecting({
    holder: () => ({ known: true, you: false }),
  });
  // The next one may end before it is ready.
  for (let exits = 0; exits < 2; exits++) ring.handle({ type: 'helper', state: 'exited' });
  expect([stands(), notices]).toEqual(['paused helper_unavailable', []]);
  helperStarts();
  await pass();
  expect(stands()).toBe('paused another_computer');
});

test('nothing of a link that was given up moves the next one', async () => {
  const { ring, sent, report, pass, stands } = await connecting();
  ring.retry();
  await pass();
  report('connecting', undefined, 1);
  report('ready', undefined, 1);
  // The generation stays undefined because g1 belongs to the first attempt and must not be adopted
  // by the second.
  expect([stands(), ring.settings().generation]).toEqual(['connecting', undefined]);

  report('connecting');
  // The answer is still on its way when retry runs below, so it is discarded: no 'auth' appears
  // among the commands sent.
  ring.handle({ ...AUTH_REQUEST, generation: 'g2' });
  ring.handle({ type: 'ringInfo', generation: 'g2', battery: 80 });
  ring.handle({ type: 'ringInfo', generation: 'g1', battery: 5 });
  expect(ring.settings().battery).toBe(80);
  ring.retry();
  await pass();
  // The battery level belonged to the link before, and is forgotten with it.
  expect([sent, ring.settings().battery]).toEqual([['connect', 'connect', 'connect'], undefined]);
});

// The cases fail at different points: an unsupported platform, no chosen ring, an unknown holder,
// a preparation that throws, one that names an obstacle, and a ring that isn't allowed. A thrown
// error is retried, while a named obstacle blocks.
test.each<[Partial<RingConnectionDeps>, string]>([
  [{ platform: 'win32' }, 'paused unsupported'],
  [{ prefs: () => ({ enabled: true, deviceId: null }) }, 'blocked device_required'],
  [{ holder: () => ({ known: false, you: false }) }, 'paused awaiting_holder'],
  [{ prepare: () => Promise.reject(new Error('offline')) }, 'reconnecting recognizer_unavailable'],
  [{ prepare: async () => 'accessibility' }, 'blocked accessibility'],
  [{ allowed: () => false }, 'disconnected'],
])('does not connect, case %#', async (overrides, expected) => {
  const { sent, stands } = await connecting(overrides);
  expect([stands(), sent]).toEqual([expected, []]);
});

test('an unfinished dictation is discarded when asked, also by the next link', async () => {
  const { ring, sent, report, pass, stands } = await connecting();
  const waitForReceipt = () => {
    report('connecting');
    report('preparing', 'busy_receipt');
  };
  // First way: the ring is linked and waiting, so the discard goes out at once.
  waitForReceipt();
  ring.discardReceipt();
  await pass(RING_RECONNECT_WINDOW_MS);
  expect(stands()).toBe('paused busy_receipt');
  // Second way: the connection has paused, so asking again connects first and discards when the
  // new link reports the receipt.
  ring.discardReceipt();
  await pass();
  waitForReceipt();
  // The repeated report must not send a second discard on the same link.
  report('preparing', 'busy_receipt');
  expect(sent).toEqual(['connect', 'discardReceipt', 'disconnect', 'connect', 'discardReceipt']);
});

test('behind a locked screen a capture may end, and none begin', async () => {
  const { ring, sent, link } = await connecting();
  // Asks about both states of a capture on the current link and keeps those that are admitted.
  const admitted = () =>
    (['started', 'stopping'] as const).filter((state) =>
      ring.admits({ type: 'ringCapture', generation: 'g1', captureId: 'c', state }),
    );
  // The screen locks before the link is ready, and still one 'standby false' goes out in all.
  ring.lock(true);
  link();
  expect(admitted()).toEqual(['stopping']);
  ring.lock(false);
  expect([admitted(), sent]).toEqual([
    ['started', 'stopping'],
    ['connect', 'standby false', 'standby true'],
  ]);
});

test('scans only while no ring is switched on, and says when the user switched one off', async () => {
  const { ring, prefs, sent, notices, link } = await connecting();
  link();
  expect(ring.scan()).toBe(false);
  prefs.enabled = false;
  ring.sync();
  expect(ring.scan()).toBe(true);
  // A sync with the ring switched off must leave a running scan alone, so no second 'disconnect'
  // follows.
  ring.sync();
  // An incomplete list does not end the scan, hence the sequence is still 0.
  ring.handle({ type: 'ringDevices', complete: false, devices: [] });
  expect([sent, notices, ring.settings().scanSequence]).toEqual([
    ['connect', 'disconnect', 'scan'],
    ['manual'],
    0,
  ]);
  // The helper's exit ends the scan, which counts like any other that ended.
  ring.handle({ type: 'helper', state: 'exited' });
  expect(ring.settings().scanSequence).toBe(1);
});

// In the first row the owner isn't the user named in the request, so the binding is not even asked
// for. A binding without a key is taken for another user's, and an undefined one makes the service
// fail.
test.each([
  ['jonas', { isBinding: true, bindKey: 'key' }, { reason: 'bound_other_user' }],
  ['mika', { isBinding: true, bindKey: 'key' }, { bindKey: 'key' }],
  ['mika', { isBinding: true }, { reason: 'bound_other_user' }],
  ['mika', { isBinding: false }, { reason: 'server_unbound' }],
  ['mika', undefined, { reason: 'auth_unavailable' }],
])('asked by %s, with the binding %j, the ring is answered %j', async (owner, binding, answer) => {
  const bindStatus = async () => binding ?? Promise.reject(new QuarroApiError(500));
  expect(await answerRingAuth(owner, AUTH_REQUEST, bindStatus, () => undefined)).toEqual(answer);
});
