import { expect, test } from 'vitest';
import type { ClockProbe, CoreUsageLease } from '../../../main/account/core-usage/page-records.ts';
import { type Answers, fakeBridge, later, settle } from '../page.fixture.ts';
import { type CoreUsageFacts, createCoreUsage } from './core-usage.ts';

const INPUT: CoreUsageFacts = { kind: 'input', inputId: 'question', feature: 'ask', source: 'desktop' };

/** A page whose clocks move by one with every look at them. */
function openPage(answers: Answers = {}) {
  let time = 0;
  let ids = 0;
  let signIn = 1;
  const lease = (): CoreUsageLease => ({ generation: signIn, owner: `owner ${signIn}` });
  const bridge = fakeBridge({
    'coreUsage.context': lease,
    'coreUsage.probe': (_lease: CoreUsageLease, { probeId }: ClockProbe) => ({ probeId, serverAtMs: 5 }),
    'coreUsage.append': () => undefined,
    ...answers,
  });
  const usage = createCoreUsage({
    now: () => 1000 + ++time,
    monotonic: () => ++time,
    newId: () => `id ${++ids}`,
  });
  return {
    ...bridge,
    usage,
    signInAnew() {
      signIn++;
      usage.startCoreUsageAccount(bridge.api);
    },
    sent: () => bridge.callsOf('coreUsage.append').map(([, event]) => event),
  };
}

test('an observation bears the time at which it happened, however late it goes', async () => {
  const { api, usage, callsOf, sent } = openPage();
  const captured = usage.captureCoreObservation(api, INPUT);
  await usage.probeCoreClock(api);
  expect(await captured.append()).toBe(true);
  expect(sent()).toContainEqual({
    ...INPUT,
    eventId: expect.any(String),
    clockId: 'id 1',
    occurredAtMs: 1001,
    monotonicMs: 2,
  });
  expect(callsOf('coreUsage.append')[0]?.[0]).toEqual({ generation: 1, owner: 'owner 1' });
});

test('what happened under one sign-in is never sent under another, nor after it', async () => {
  const { api, usage, signInAnew, sent } = openPage();
  const captured = usage.captureCoreObservation(api, INPUT);
  usage.resetCoreUsageAccount(api);
  expect(await captured.append()).toBe(false);
  signInAnew();
  expect(await captured.append()).toBe(false);
  expect(sent()).not.toContainEqual(expect.objectContaining({ kind: 'input' }));
});

test('however often a probe is asked for during one, one more follows', async () => {
  const first = later<{ probeId: string; serverAtMs: number }>();
  const answers = [() => first.promise];
  const probe = (_lease: CoreUsageLease, { probeId }: ClockProbe) =>
    answers.shift()?.() ?? { probeId, serverAtMs: 5 };
  const { api, usage, callsOf, sent } = openPage({ 'coreUsage.probe': probe });
  usage.startCoreUsageAccount(api);
  await settle();
  usage.probeCoreClock(api);
  usage.probeCoreClock(api);
  first.answer({ probeId: 'of somebody else', serverAtMs: 5 });
  await settle();
  expect(callsOf('coreUsage.probe')).toHaveLength(2);
  expect(sent()).toHaveLength(1);
  const [anchor] = sent();
  expect(anchor).toMatchObject({ kind: 'clock_anchor', sentMonotonicMs: expect.any(Number) });
  const { monotonicMs, receivedMonotonicMs } = Object(anchor);
  expect(monotonicMs).toBe(receivedMonotonicMs);
});

test('no failure reaches a screen, and a bridge without the family records nothing', async () => {
  const refuse = () => {
    throw new Error('Invalid core observation.');
  };
  const refused = openPage({ 'coreUsage.append': refuse });
  expect(await refused.usage.recordCoreObservation(refused.api, INPUT)).toBe(false);
  const withoutLease = openPage({ 'coreUsage.context': refuse });
  expect(await withoutLease.usage.recordCoreObservation(withoutLease.api, INPUT)).toBe(false);
  expect(withoutLease.callsOf('coreUsage.probe')).toEqual([]);

  const { usage } = openPage();
  expect(await usage.productAccount({})).toBeUndefined();
  expect(await usage.recordCoreObservation({}, INPUT)).toBe(false);
});
