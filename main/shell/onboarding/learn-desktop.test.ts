import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { JONAS, startSetting } from '../../../standins/services/back-end/client.fixture.ts';
import { createRecordFile } from '../../base/record-file.ts';
import { isRecord } from '../../base/values/stored-values.ts';
import { conversationSteps } from './conversation-steps.ts';
import { createLearnDesktop } from './learn-desktop.ts';
import type { LearnState } from './learn-state.ts';

const NOTHING: LearnState = { introDone: false, done: [], cardDismissed: false };

/** A computer of Jonas, whose account holds this of his first steps. */
async function open(learnDesktop: object = {}) {
  const { services, clock, clientOf } = await startSetting();
  const api = clientOf(JONAS);
  services.accountOf(JONAS).settings = { extras: {} };
  await api.patchSettingsExtras({ learnDesktop });
  let generation = 1;
  const announced: LearnState[] = [];
  const learn = createLearnDesktop({
    api,
    accountId: async () => JONAS,
    // A fresh directory for each test, so no copy is kept on this computer at first and the first
    // read has to wait for the account.
    generation: () => generation,
    copies: createRecordFile<object>(join(mkdtempSync(join(tmpdir(), 'learn-')), 'learn.json'), isRecord),
    onChange: (state) => announced.push(state),
    schedule: clock.schedule,
  });
  const inAccount = async () => (await api.getSettingsExtras()).learnDesktop;
  const signOut = () => {
    generation += 1;
  };
  return { ...learn, services, clock, api, announced, inAccount, signOut };
}

test('what was done on another device shows here, and the other way round', async () => {
  const { get, tick, finishIntro, api, announced, inAccount } = await open({
    done: { ask: true, ring: true },
  });
  // "ring" is not a step this version knows: it isn't shown, yet it must survive in the account
  // when later steps are sent.
  expect(await get()).toEqual({ ...NOTHING, done: ['ask'] });
  await tick('agent', 1);
  await finishIntro();
  await expect.poll(inAccount).toEqual({ introDone: true, done: { ask: true, ring: true, agent: true } });

  await api.patchSettingsExtras({ learnDesktop: { cardDismissed: true } });
  await get();
  const all = { introDone: true, done: ['ask', 'agent'], cardDismissed: true };
  // A copy is kept by now, so the read answers from it at once, and the dismissed card arrives as
  // an announcement from the synchronizing behind it.
  await expect.poll(() => announced.at(-1)).toEqual(all);
  await tick('agent', 1);
  // One each for the first read, the tick, the intro and the dismissed card. Ticking "agent" again
  // adds nothing new and so stays silent.
  expect(announced).toHaveLength(4);
});

test('a step is kept without a network, and told with the next read that has one', async () => {
  const { get, tick, services, inAccount } = await open();
  services.unplug();
  await tick('todo', 1);
  expect(await get()).toEqual({ ...NOTHING, done: ['todo'] });
  services.plugIn();
  await get();
  await expect.poll(inAccount).toEqual({ done: { todo: true } });
});

test('nobody waits long for the first answer, which then comes as a change', async () => {
  const { get, services, clock, announced } = await open({ introDone: true });
  const answer = services.hold('GET /users/settings');
  const state = get();
  // The request must be under way before the clock moves, so that the time limit of 3,000 ms ends
  // the wait while the answer is still held back.
  await answer.arrived;
  clock.pass(3_000);
  expect(await state).toBeNull();
  answer.release();
  await expect.poll(() => announced).toEqual([{ ...NOTHING, introDone: true }]);
});

test('only what has worked is ticked, for the account that began it', async () => {
  const { after, signOut, announced } = await open();
  const failed = after('ask', Promise.reject(new Error('Not sent.')));
  await expect(failed).rejects.toThrow('Not sent.');
  expect(await after('todo', Promise.resolve('refused'), (answer) => answer === 'started')).toBe('refused');
  expect(await after(undefined, Promise.resolve(7))).toBe(7);
  expect(await after('ask', Promise.resolve('sent'))).toBe('sent');
  // A single announcement shows that the failed work, the refused answer and the work without a
  // step ticked nothing.
  await expect.poll(() => announced).toEqual([{ ...NOTHING, done: ['ask'] }]);
  const late = after('agent', Promise.resolve());
  // The generation was taken when the work was handed over. It changes here before the work's
  // callback can run, so the tick is dropped.
  signOut();
  await late;
  // Nothing is expected to happen, which can't be polled for; this lets the pending promise
  // callbacks run first.
  await new Promise(setImmediate);
  expect(announced).toHaveLength(1);
});

test('agents count on this computer only', () => {
  const on = (deviceId: string, provider: 'claude' | 'codex' | 'tovra', handedOver?: true) => ({
    deviceId,
    provider,
    handedOver,
  });
  // Just the first row counts: the second has a provider that isn't listed, the third belongs to
  // another device.
  const rows = [on('here', 'codex'), on('here', 'tovra', true), on('there', 'claude', true)];
  expect(conversationSteps(rows, 'here')).toEqual(['agent']);
  expect(conversationSteps([...rows, on('here', 'claude', true)], 'here')).toEqual(['agent', 'handOff']);
  expect(conversationSteps(rows, undefined)).toEqual([]);
});
