import { setImmediate as settled } from 'node:timers/promises';
import { beforeEach, expect, test } from 'vitest';
import { createHandClock, type HandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import { createActiveUsage } from './active-usage.ts';
import { createUsageSampler, type UsageSampler } from './usage-sampler.ts';

let clock: HandClock;
let computer: { generation: number; account?: string; inFront: boolean };
let reports: [account: string, seconds: number][];
let sampler: UsageSampler;

beforeEach(() => {
  clock = createHandClock();
  computer = { generation: 1, account: 'mika', inFront: true };
  reports = [];
  sampler = createUsageSampler({
    usage: createActiveUsage({
      emit: ({ active_seconds }, account) => reports.push([account, active_seconds]),
      randomUUID: () => 'id',
    }),
    generation: () => computer.generation,
    accountId: async () => computer.account,
    inFront: () => computer.inFront,
    idleSeconds: () => 0,
    signInChanged() {},
    now: clock.now,
    monotonic: clock.now,
    schedule: clock.schedule,
  });
  sampler.start();
});

async function pass(seconds: number): Promise<void> {
  for (let second = 0; second < seconds; second++) {
    clock.pass(1000);
    await settled();
  }
}

test('gives each account its own time', async () => {
  await pass(11);
  Object.assign(computer, { generation: 2, account: 'jonas' });
  await pass(6);
  sampler.stop();
  expect(reports).toEqual([
    ['mika', 10],
    ['jonas', 5],
  ]);
});

test('measures nothing while the computer sleeps, nor after the end', async () => {
  await pass(11);
  sampler.suspend();
  await pass(10);
  sampler.resume();
  await pass(4);
  sampler.stop();
  await pass(10);
  expect(reports).toEqual([
    ['mika', 10],
    ['mika', 3],
  ]);
});
