import { setImmediate as settled } from 'node:timers/promises';
import { beforeEach, expect, test, vi } from 'vitest';
import { createHandClock, type HandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import { createQuitGuard, type QuitGuard, type QuitGuardDeps } from './quit-guard.ts';

const CLAUDE = 'Claude is working on Rework the billing page';
const NEVER = new Promise<never>(() => undefined);

let clock: HandClock;
beforeEach(() => {
  clock = createHandClock();
  vi.spyOn(console, 'error').mockReturnValue();
});

/** An application at work, with the platform's part of a quit: each step may be refused. */
function atWork(overrides: Partial<QuitGuardDeps> = {}) {
  const happened: string[] = [];
  const state = { work: [CLAUDE], answer: (_agrees: boolean) => {} };

  function quit(): void {
    if (isRefused(guard.onBeforeQuit)) happened.push('quit refused');
    else if (!isRefused(guard.onWillQuit)) happened.push('ended by the platform');
  }

  const guard = createQuitGuard({
    exitCheck: () => (state.work.length > 0 ? { ok: false, reasons: state.work } : { ok: true }),
    installOnExit: () => false,
    confirmStop(reasons, intent) {
      happened.push(`asked to ${intent ?? 'quit'}: ${reasons}`);
      return new Promise((resolve) => {
        state.answer = resolve;
      });
    },
    async stopWork(intent) {
      happened.push(`stopped: ${intent}`);
      state.work = [];
    },
    hideWindows: () => happened.push('windows hidden'),
    quit,
    exit: () => happened.push('ended'),
    cleanup: async () => happened.push('cleaned up'),
    schedule: clock.schedule,
    ...overrides,
  });

  return { guard, quit, happened, state };
}

function isRefused(step: QuitGuard['onBeforeQuit']): boolean {
  const preventDefault = vi.fn();
  step({ preventDefault });
  return preventDefault.mock.calls.length > 0;
}

test('asks once before work is cut off, and goes on in the tray when the person wants it to', async () => {
  const { guard, quit, happened, state } = atWork();
  quit();
  quit();
  expect(await guard.prepareUpdate()).toBe(false);
  expect(happened).toEqual([`asked to quit: ${CLAUDE}`, 'quit refused', 'quit refused']);

  state.answer(false);
  await settled();
  expect(happened.slice(3)).toEqual(['windows hidden']);
  expect(guard.isQuitting()).toBe(false);

  quit();
  expect(happened.slice(4)).toEqual([`asked to quit: ${CLAUDE}`, 'quit refused']);
  state.answer(true);
  await settled();
  expect(happened.slice(6)).toEqual(['stopped: exit', 'cleaned up', 'ended']);
  expect(guard.isQuitting()).toBe(true);
});

test.each([
  ['never answers', () => NEVER],
  ['fails', () => Promise.reject(new RangeError('secret'))],
])('ends in time although the work that should stop %s', async (_case, stopWork) => {
  const { quit, happened, state } = atWork({ stopWork });
  quit();
  state.answer(true);
  await settled();
  clock.pass(3000);
  await settled();
  expect(happened.slice(2)).toEqual(['cleaned up', 'ended']);
});

test.each([
  [undefined, 2500],
  [20_000, 20_000],
])('gives a clean-up that may take %s ms no more than %i ms', async (budget, limit) => {
  const { guard, quit, happened, state } = atWork({
    cleanup: () => NEVER,
    cleanupTimeoutMs: () => budget,
  });
  state.work = [];
  quit();
  clock.pass(limit - 1);
  await settled();
  expect(isRefused(guard.onWillQuit)).toBe(true);
  expect(happened).toEqual([]);
  clock.pass(1);
  await settled();
  expect(happened).toEqual(['ended']);
  expect(console.error).toHaveBeenCalledWith('[quit] cleanup exceeded its time budget');
});

test('asks nothing when the system shuts down, and quits within 3 seconds', async () => {
  const { guard, quit, happened } = atWork({ stopWork: () => NEVER });
  guard.onSystemShutdown();
  guard.onSystemShutdown();
  quit();
  clock.pass(2999);
  await settled();
  expect(happened).toEqual(['quit refused']);
  clock.pass(1);
  await settled();
  expect(happened.slice(1)).toEqual(['cleaned up', 'ended']);
});

test('has begun to quit before a system goes on that waits for nobody, and stops the work beside it', async () => {
  const { guard, happened } = atWork({ stopWork: () => NEVER });
  guard.onSessionEnd();
  guard.onSessionEnd();
  expect(guard.isQuitting()).toBe(true);
  expect(happened).toEqual(['cleaned up']);
  await settled();
  expect(happened.slice(1)).toEqual(['ended']);
});

test('leaves the end to an update that is ready, whose windows must really close', async () => {
  let isReady = true;
  const { guard, quit, happened, state } = atWork({
    installOnExit() {
      if (isReady) happened.push(guard.isQuitting() ? 'installing' : 'windows would only hide');
      return isReady;
    },
  });
  state.work = [];
  quit();
  expect(happened).toEqual(['installing', 'windows hidden', 'quit refused']);

  // An agent has been given work from a phone while the update was being made ready.
  state.work = [CLAUDE];
  isReady = false;
  quit();
  expect(happened.slice(3)).toEqual(['cleaned up']);
});

test('stops work for an update only with consent, and then lets the process live on', async () => {
  const { guard, happened, state } = atWork();
  const refused = guard.prepareUpdate();
  state.answer(false);
  expect(await refused).toBe(false);

  const agreed = guard.prepareUpdate();
  state.answer(true);
  expect(await agreed).toBe(true);
  expect(happened).toEqual([
    `asked to update: ${CLAUDE}`,
    `asked to update: ${CLAUDE}`,
    'stopped: prepare-update',
  ]);
  expect(await guard.prepareUpdate()).toBe(true);
  expect(guard.isQuitting()).toBe(false);
});
