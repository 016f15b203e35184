import { setImmediate as settled } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { createHandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import { createConnectorAuthorization } from './authorization.ts';

const EXPIRED = 'The authorization link expired.';
const UNCONFIRMED = 'The connection was not confirmed.';
const ABORTED = 'This operation was aborted';

/** The back end answers with the states in their order and stays with the last; "down" fails, "silent" never comes. */
function open(states: string[]) {
  const clock = createHandClock();
  const happened: string[] = [];
  const world = { generation: 1, canOpen: true, closeBrowser: () => {} };
  const service = createConnectorAuthorization({
    ...clock,
    generation: () => world.generation,
    async status() {
      const state = (states.length > 1 ? states.shift() : states[0]) ?? '';
      if (state === 'down') throw new Error('down');
      return state === 'silent' ? new Promise(() => undefined) : { state, accounts: [] };
    },
    async open() {
      if (!world.canOpen) throw new Error('no browser');
      happened.push('open');
      const closed = new Promise<void>((resolve) => {
        world.closeBrowser = resolve;
      });
      return { closed, close: async () => void happened.push('close') };
    },
    focus: (windowId) => happened.push(`focus ${windowId}`),
    failed: () => happened.push('failed'),
  });

  function finish(windowId = 1, expiresIn?: number): Promise<string> {
    const expiresAt = expiresIn === undefined ? null : new Date(clock.now() + expiresIn).toISOString();
    return service
      .finish(windowId, 'attempt', 'gmail', {
        state: 'connecting',
        connectionId: 'c',
        authorizationUrl: 'https://a.example',
        expiresAt,
      })
      .then(
        ({ state }) => state,
        ({ message }) => message,
      );
  }

  /** Lets time go by until nothing is active, and answers the seconds that took. */
  async function runOut(): Promise<number> {
    const begun = clock.now();
    for (await settled(); service.hasActive(); await settled()) clock.pass(clock.untilNext() ?? 0);
    expect(clock.untilNext()).toBeUndefined();
    return (clock.now() - begun) / 1000;
  }

  return { service, states, world, happened, finish, runOut };
}

const RETURNED = ['open', 'close', 'focus 1'];

test.each([
  ['connected', undefined, 'connected', 0, ['focus 1']],
  ['connecting connecting connecting connected', undefined, 'connected', 4, RETURNED],
  ['connecting down down down down connecting down connected', undefined, 'connected', 12, RETURNED],
  ['connecting down', undefined, 'down', 8, RETURNED],
  ['connecting not_connected', undefined, UNCONFIRMED, 0, RETURNED],
  ['connecting', undefined, EXPIRED, 600, ['open', 'close']],
  ['connecting silent', 5000, EXPIRED, 5, ['open', 'close']],
  ['connecting', -1, EXPIRED, 0, ['focus 1']],
])('the back end says: %s; the link lasts %s', async (states, expiresIn, outcome, seconds, steps) => {
  const { happened, finish, runOut } = open(states.split(' '));
  const finished = finish(1, expiresIn);
  expect([await runOut(), await finished, happened]).toEqual([seconds, outcome, steps]);
});

test.each([
  ['connected', 'connected', RETURNED],
  ['connecting', UNCONFIRMED, ['open', 'close']],
  ['down', 'down', ['open', 'close']],
])('after the browser was closed one more read decides: %s', async (last, outcome, steps) => {
  const { world, happened, finish, runOut } = open(['connecting', 'connecting', last]);
  const finished = finish();
  await settled();
  world.closeBrowser();
  expect([await runOut(), await finished, happened]).toEqual([0, outcome, steps]);
});

type Opened = ReturnType<typeof open>;

test.each<[string, (opened: Opened) => unknown, string]>([
  ['its window cancels', ({ service }) => service.cancel(1, 'attempt'), ABORTED],
  ['its window closes', ({ service }) => service.closeWindow(1), ABORTED],
  [
    'another window does either',
    ({ service }) => [service.cancel(2, 'attempt'), service.closeWindow(2)],
    EXPIRED,
  ],
  ['somebody else signs in', ({ world }) => (world.generation += 1), 'The signed-in account changed.'],
  ['the application quits', ({ service }) => service.shutdown(), ABORTED],
])('%s', async (_case, interrupt, outcome) => {
  const opened = open(['connecting']);
  const finished = opened.finish();
  await settled();
  await interrupt(opened);
  await opened.runOut();
  expect([await finished, opened.happened]).toEqual([outcome, ['open', 'close']]);
});

test('a new attempt waits for the browser of the one it ends, and none begins while quitting', async () => {
  const { service, states, world, happened, finish, runOut } = open(['connecting']);
  const first = finish(1);
  await settled();
  states.push('connected');
  const second = finish(2);
  await runOut();
  expect([await first, await second]).toEqual([ABORTED, 'connected']);
  expect(happened).toEqual(['open', 'close', 'open', 'close', 'focus 2']);

  states[0] = 'connecting';
  world.canOpen = false;
  expect(await finish()).toBe('The authorization browser could not open.');
  await service.shutdown();
  expect(await finish()).toBe('The client is quitting.');
});
