/*
 * Follows the long run through its life: when it starts, how it comes back after an exit, and how
 * pairing, restarts and quitting hold it down. The list from `commands()` has the first argument
 * of each launch, so two times 'run' means that the daemon was started again. The exit code steers
 * what happens next, and `clock.untilNext()` shows the wait before a retry, or undefined where
 * none is planned. A played process ends only when the test says so, even after a kill.
 */
import { setImmediate as settled } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { supervising } from './daemon.fixture.ts';
import type { DesktopCore } from './desktop-core.ts';

test.each([
  ['without a daemon in the build', { launch: undefined }],
  ['on a computer that is not paired', { paired: async () => false }],
])('nothing starts %s', async (_name, overrides) => {
  const { core, commands } = supervising(overrides);
  await core.start();
  expect([commands(), core.getStatus().connection]).toEqual([[], 'not_set_up']);
});

// A failed preparation doesn't keep the daemon from starting. The two calls at once share a start,
// and the third finds it already made.
test('starts once however often it is asked, also when it could not be prepared', async () => {
  const { core, commands, latest, statuses } = supervising({
    prepare: () => Promise.reject(new Error('disk full')),
  });
  await Promise.all([core.start(), core.start()]);
  await core.start();
  latest().report();
  latest().report({ connected: false });
  expect(commands()).toEqual(['run']);
  expect(statuses.map(({ connection }) => connection)).toEqual(['connecting', 'online', 'offline']);
});

test('comes back ever more slowly from crashes, until it has spoken once', async () => {
  const { core, clock, latest, pass } = supervising();
  const waits: unknown[] = [];
  async function crash(code?: number) {
    await latest().exit(code);
    waits.push(clock.untilNext());
    // As long as the longest wait, so the next run is up before the next crash whatever the step.
    await pass(60_000);
  }
  await core.start();
  // Exit code 0 counts as a crash too, since nobody asked the daemon to stop, and so does an exit
  // without a code.
  for (const code of [2, 0, undefined, 2]) await crash(code);
  // One status is enough to set the steps back: the next wait is 5,000 ms again, and not 60,000.
  latest().report();
  await crash(2);
  expect(waits).toEqual([5_000, 15_000, 60_000, 60_000, 5_000]);
});

test('one that is no longer paired stays down until something changes', async () => {
  const { core, clock, commands, running } = supervising();
  // Code 1 is the exit of a daemon that is no longer paired. No retry is planned after it, and its
  // turns and providers leave the status with it.
  await (await running({ running: 2, unsent: 3 })).exit(1);
  expect(clock.untilNext()).toBeUndefined();
  expect(core.getStatus()).toMatchObject({ connection: 'offline', providers: null, turnsRunning: 0 });
  core.refresh();
  await settled();
  expect(commands()).toEqual(['run', 'run']);
});

test('while another copy holds this computer, the back end says how it stands', async () => {
  let online: boolean | undefined;
  const providers = { claude: { available: true } };
  const { core, latest, commands, statuses, pass } = supervising({ external: () => ({ online, providers }) });
  await core.start();
  // Code 75 says that another copy holds this computer. The status then draws on `external`, which
  // is still without a word on being online, hence 'connecting' first.
  await latest().exit(75);
  online = true;
  // In this phase a refresh only tells the status anew. The daemon itself is tried again after
  // 30,000 ms, which the two steps of 29,999 and 1 pin down.
  core.refresh();
  await pass(29_999);
  expect([core.heldElsewhere(), commands()]).toEqual([true, ['run']]);
  expect(statuses.slice(-2)).toMatchObject([
    { connection: 'connecting', providers },
    { connection: 'online' },
  ]);
  await pass(1);
  expect(commands()).toEqual(['run', 'run']);
});

test('an idle restart leaves a busy daemon alone, and kills one that gives no answer', async () => {
  const { core, commands, running, pass } = supervising();
  const daemon = await running();
  const refused = core.restartIfIdle();
  // The first restart still waits for the daemon's word, so a second one is turned down at once
  // and sends no other stop.
  expect(await core.restartIfIdle()).toBe(false);
  daemon.say({ type: 'stop.refused' });
  expect(await refused).toBe(false);
  // The refusal has to call off the kill as well: time enough for it passes, and the daemon lives.
  await pass(12_000);
  expect([daemon.isKilled, daemon.heard]).toEqual([false, [{ type: 'stop', ifIdle: true }]]);

  const restarted = core.restartIfIdle();
  // This time the daemon says nothing. Silence is not taken for a refusal, so the kill follows,
  // and the new run starts once the old one has exited.
  await pass(12_000);
  expect(daemon.isKilled).toBe(true);
  await daemon.exit(undefined);
  expect([await restarted, commands()]).toEqual([true, ['run', 'run']]);
});

test('pairing stops the daemon first, and nothing starts it meanwhile', async () => {
  const { core, clock, commands, latest, running } = supervising();
  const daemon = await running();
  const paired = core.pair('123456', 'https://api.example');
  await settled();
  // Its last word doesn't make a crash of its exit.
  daemon.report();
  await daemon.exit(0);
  // A refresh would normally start a daemon that is down. During the pairing it must not, so the
  // pairing is still the latest launch.
  core.refresh();
  await settled();
  expect(latest().args).toEqual(['pair', '123456', '--api', 'https://api.example']);
  await latest().exit(0);
  await paired;
  // A single run follows the pairing, and no retry is left over from the exit before it.
  expect([commands(), clock.untilNext()]).toEqual([['run', 'pair', 'run'], undefined]);
});

// The last error line counts, trimmed and with the device's own name put in. A known refusal gets
// a text of its own, and output without an error line of the program falls back to the general
// message.
test.each([
  [['error: first', ' noriva-desktop error: This Mac is unknown. '], 'This PC is unknown.'],
  [
    ['error: it is already running'],
    'Another Noriva desktop is running for this computer. Stop it, then try again.',
  ],
  [['not an own error: line'], 'Could not connect this computer. Try again.'],
])('a pairing that fails with %o says %o, and the daemon runs on', async (lines, message) => {
  const { core, commands, latest } = supervising();
  const refused = expect(core.pair('123456', 'https://api.example')).rejects.toThrow(message);
  await settled();
  // Any code but 0 is a failure. The supervisor starts the daemon before it throws, so 'run'
  // follows 'pair' although none ran before.
  await latest().exit(3, ...lines);
  await refused;
  expect(commands()).toEqual(['pair', 'run']);
});

test('a pairing run that never exits is ended, and does not keep the daemon stopped', async () => {
  const { core, commands, latest, pass } = supervising();
  const refused = expect(core.pair('123456', 'https://api.example')).rejects.toThrow('Could not connect');
  await settled();
  const pairing = latest();
  // The kill doesn't make the played process exit, so the deadline itself has to end the command.
  // Waiting for the exit would keep the daemon stopped for good.
  await pass(60_000);
  await refused;
  expect([pairing.isKilled, commands()]).toEqual([true, ['pair', 'run']]);
});

test('a computer that was removed starts no daemon', async () => {
  const { core, commands, latest } = supervising();
  const removed = core.unpair();
  await settled();
  await latest().exit(0);
  await removed;
  // The fixture still answers that the computer is paired. The status follows the successful
  // removal and doesn't wait for a new look.
  expect([commands(), core.getStatus().connection]).toEqual([['unpair'], 'not_set_up']);
});

test('a quit kills a daemon that takes too long, and hears no more of it', async () => {
  const { core, clock, running, pass } = supervising();
  const daemon = await running({ running: 1 });
  const stopped = core.stopAll('exit');
  await pass(2_000);
  await stopped;
  // A late status must not bring back the turn that ended with the quit, and the exit after it
  // must not plan a retry.
  daemon.report({ running: 1 });
  await daemon.exit(undefined);
  expect([daemon.heard, daemon.isKilled]).toEqual([[{ type: 'stop' }], true]);
  expect([core.getStatus().turnsRunning, clock.untilNext()]).toEqual([0, undefined]);
});

test('what was about to start when the quit came does not', async () => {
  let prepared = () => {};
  const slow = supervising({
    prepare: () =>
      new Promise((resolve) => {
        // Holds the preparation open, so that the quit falls between the wish to start and the
        // launch.
        prepared = resolve;
      }),
  });
  const starting = slow.core.start();
  await settled();
  await slow.core.stopAll('exit');
  prepared();
  await starting;
  expect(slow.commands()).toEqual([]);

  const { core, commands, running } = supervising();
  const daemon = await running();
  // Both wait for the same exit. The restart would launch a new daemon after it, but the stop has
  // the last word.
  const both = Promise.all([core.restartIfIdle(), core.stopAll('exit')]);
  await daemon.exit(0);
  await both;
  expect(commands()).toEqual(['run']);
});

test.each<[string, (core: DesktopCore) => unknown]>([
  ['a change of the computers', (core) => core.refresh()],
  ['a list of agents that waited for the last turn', (core) => core.restartIfIdle()],
  ['a pairing that ends', (core) => core.pair('123456', 'https://api.example')],
])('while the application quits, %s starts no daemon', async (_name, happen) => {
  let isQuitting = true;
  const { core, commands, latest } = supervising({ isQuitting: () => isQuitting });
  const runs = () => commands().filter((command) => command === 'run').length;
  void happen(core);
  await settled();
  // Only the pairing launches a process here, and it has to end before it could start the daemon.
  if (commands().includes('pair')) await latest().exit(0);
  expect(runs()).toBe(0);
  isQuitting = false;
  // The counterpart: the same core starts its daemon as soon as the application no longer quits,
  // so nothing else had held it back. The refresh runs first, as the argument, and the wait comes
  // after it.
  await settled(core.refresh());
  expect(runs()).toBe(1);
});

test('a start that follows a stop does not share the fate of one that the stop called off', async () => {
  // Each start leaves its own preparation here. The first was called off by the stop, and when
  // both finish, only the second may launch.
  const preparing: (() => void)[] = [];
  const { core, commands } = supervising({ prepare: () => new Promise((done) => preparing.push(done)) });
  void core.start();
  await settled();
  await core.stopAll('prepare-update');
  await settled(core.refresh());
  for (const done of preparing) await settled(done());
  expect(commands()).toEqual(['run']);
});

test('after the end no process is left, and none begins', async () => {
  const { core, commands, latest, statuses } = supervising();
  const signIn = core.signIn('claude').catch(() => undefined);
  await core.dispose();
  await signIn;
  const told = statuses.length;
  // Some of these may reject, which doesn't matter here. What counts is that they launch nothing
  // and that no listener hears of them.
  await Promise.allSettled([core.start(), core.pair('1', 'https://api.example'), core.stopAll('exit')]);
  expect([latest().isKilled, commands(), statuses.length]).toEqual([true, ['sign-in'], told]);
});
