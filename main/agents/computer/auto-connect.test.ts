/*
 * Drives automatic connecting and the reconnect watch by hand, so that each step happens when a
 * test says so. `connecting` builds the setting: a test changes `here` to move the sign-in or the
 * connection, settles an entry of `connects` to end that attempt, and reads the outcome from
 * `auto.state()`. The last test uses a hand clock instead and reads the view that is put together
 * from the watch and an earlier failure.
 */
import { setImmediate as settled } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { createHandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import { createAutoConnect } from './auto-connect.ts';
import { connectionView, createReconnectWatch } from './reconnect-watch.ts';

function connecting() {
  const here: { generation: number; connected?: boolean } = { generation: 1, connected: false };
  const connects: { automatic: boolean; resolve: () => void; reject: (failure: Error) => void }[] = [];
  const auto = createAutoConnect({
    signedIn: () => true,
    generation: () => here.generation,
    connectedHere: async () => here.connected,
    connect: (automatic) => new Promise((resolve, reject) => connects.push({ automatic, resolve, reject })),
    onChange() {},
    wording: { onThis: (text) => text },
  });
  // `reconcile` returns nothing to wait for, so a turn of the event loop lets its promise chain
  // run before a test looks.
  return { here, connects, auto, reconcile: () => settled(auto.reconcile()) };
}

test('connects by itself once it is known to be needed, and leaves a failure to the person', async () => {
  const { here, connects, auto, reconcile } = connecting();
  // An unknown connection records no decision, which is why the same generation may still connect
  // below.
  here.connected = undefined;
  await reconcile();
  expect(connects).toEqual([]);
  here.connected = false;
  await reconcile();
  await reconcile();
  expect(auto.state()).toEqual({ connecting: true });
  await settled(connects[0]?.reject(new Error('No code.')));
  // This generation is already decided, so nothing starts and the failure stays in view.
  await reconcile();
  expect(auto.state()).toEqual({ connectError: 'No code.' });

  // The second call gets the promise of the first, so only one entry is added.
  const twice = Promise.all([auto.connectNow(), auto.connectNow()]);
  connects[1]?.resolve();
  await twice;
  expect([connects.map(({ automatic }) => automatic), auto.state()]).toEqual([[true, false], {}]);
});

test('a sign-in that comes during a connect is decided anew, without the failure of the one before', async () => {
  const { here, connects, auto, reconcile } = connecting();
  await reconcile();
  // Generation 2 can only wait while the first connect runs. Its failure then belongs to
  // generation 1 and isn't shown, and the second connect starts.
  here.generation = 2;
  await reconcile();
  await settled(connects[0]?.reject(new Error('Signed out.')));
  expect([connects.length, auto.state()]).toEqual([2, { connecting: true }]);
});

test('a daemon that went offline has half a minute to come back, and again after each try by hand', () => {
  const clock = createHandClock();
  const onChange = vi.fn();
  const watch = createReconnectWatch({ schedule: clock.schedule, onChange });
  const view = () => connectionView('not_running', watch.state(), { connectError: 'Earlier.' }, 'Gone.');
  watch.observe({ state: 'not_running' });
  clock.pass(29_999);
  // Seeing the same state again must not restart the wait: 29,999 and 1 still make the 30,000.
  watch.observe({ state: 'not_running' });
  expect(view()).toEqual({ connecting: true });
  clock.pass(1);
  expect(view()).toEqual({ connectError: 'Gone.' });
  watch.retry();
  expect([view(), clock.untilNext()]).toEqual([{ connecting: true }, 30_000]);
  watch.observe({ state: 'ready' });
  clock.pass(30_000);
  expect(connectionView('ready', watch.state(), { connectError: 'Earlier.' }, 'Gone.')).toEqual({});
  expect(onChange).toHaveBeenCalledOnce();
});
