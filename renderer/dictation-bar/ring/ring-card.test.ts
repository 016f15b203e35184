/*
 * Tests the ring's card through its commands, its state and its buttons, without drawing it. A
 * test starts a scan with connect, then hands the card new ring settings through follow, as the
 * core's news would. What the card decides shows in the ids it asks the bridge to connect and in
 * its state. The order of answer and news is varied on purpose, since either may come first.
 */
import { expect, it } from 'vitest';
import { createTranslator } from '../../../catalogs/translator.ts';
import type { BarRequests } from '../../../main/dictation/bar/bar-bridge.ts';
import type { RingSettings } from '../../../main/dictation/ring-settings.ts';
import { settle } from '../../kit/page.fixture.ts';
import { RING, startBar } from '../bar.fixture.ts';
import { type CardState, cardButtons, createRingCard } from './ring-card.ts';

const t = createTranslator('en-US');
/**
 * The address is made from the id, because the card recognises rings by address and connects them
 * by id.
 */
const found = (id: string) => ({ id, name: id, mac: `mac-${id}`, rssi: -50 });
const [A, B, C] = [found('a'), found('b'), found('c')];

/**
 * The scan is answered with undefined, which counts as success since only false is a refusal. A
 * connection has no answer unless a test gives one, and so stays pending.
 */
function startCard(answers: Partial<BarRequests> = {}, first = RING) {
  const { bridge, inputsOf } = startBar({ ringAction: async () => undefined, ...answers });
  const card = createRingCard(bridge, first);
  // A disabled button is written in brackets. The buttons are worked out from the first ring
  // settings, not from those followed later.
  const buttons = () =>
    cardButtons(first, card.state.get()).map(({ label, disabled }) =>
      disabled ? `(${t(label)})` : t(label),
    );
  return { card, buttons, connected: () => inputsOf('ringConnect') };
}

// Each row has its name, what the scan changes in the ring settings, the ids then connected, and
// the part of the card's state to check.
it.each<[string, Partial<RingSettings>, string[], Partial<CardState>]>([
  ['takes the account’s ring', { devices: [A, B], boundDevices: [B] }, ['b'], { picker: false }],
  ['prefers the last used of two', { devices: [A, B], boundDevices: [A, B], previousDevice: B }, ['b'], {}],
  ['takes the only one there is', { devices: [A] }, ['a'], {}],
  ['takes no stranger’s', { devices: [A], boundDevices: [B] }, [], { notFound: true, picker: false }],
  ['finds none', {}, [], { notFound: true }],
  ['lets the person pick', { devices: [A, B, C], previousDevice: C }, [], { picker: true, selected: 'c' }],
  ['waits for the account’s rings', { devices: [A], bindingStatus: 'loading' }, [], { discovering: true }],
  ['waits for its own result', { devices: [A], scanSequence: 0 }, [], { discovering: true }],
])('a scan %s', async (_case, result, connects, state) => {
  const { card, connected } = startCard();
  // With no picker open this scans, and waiting for it leaves no command pending when the result
  // comes.
  await card.connect();
  // Sequence 1 is above the 0 at which the scan began, and so counts as its result. The last row
  // sets it back to 0, and the card goes on waiting.
  card.follow({ ...RING, scanSequence: 1, ...result });
  expect(connected()).toEqual(connects);
  expect(card.state.get()).toMatchObject(state);
});

it('connects also when the result overtakes the scan’s answer, and says when that is refused', async () => {
  const { card, connected } = startCard({ ringConnect: async () => false });
  void card.connect();
  // The scan is still pending here, so the result is left lying until its answer has come and run
  // looks again.
  card.follow({ ...RING, scanSequence: 1, devices: [A] });
  await settle();
  expect(connected()).toEqual(['a']);
  expect(card.state.get()).toMatchObject({ failed: true, pending: undefined });
});

it('lets a connection be called off, whose late failure then says nothing', async () => {
  // Replaced by the way to refuse the connection once the card has asked for it.
  let refuse = () => {};
  const ringConnect = () => new Promise<boolean>((resolve) => (refuse = () => resolve(false)));
  const { card, buttons } = startCard({ ringConnect });
  await card.connect();
  card.follow({ ...RING, scanSequence: 1, devices: [A] });
  expect(buttons()).toEqual(['(Connect)', 'Cancel connection']);

  // Gets past the pending connection and makes itself the latest command, so the refusal that
  // follows is ignored.
  await card.disconnect();
  refuse();
  await settle();
  expect([card.state.get().failed, buttons()]).toEqual([false, ['Connect']]);
});

// Here the buttons follow from the ring alone, as the card has been given no command yet.
it.each<[Partial<RingSettings>, string[]]>([
  [{ status: 'connecting' }, ['(Connecting to ring…)', 'Cancel connection']],
  [{ status: 'preparing' }, ['(Preparing live dictation…)', 'Cancel connection']],
  [{ status: 'paused', reason: 'busy_receipt' }, ['Clear pending result', 'Disconnect']],
  [{ status: 'reconnecting' }, ['(Reconnecting automatically…)', 'Stop reconnecting', 'Retry now']],
  [{ status: 'blocked', reason: 'accessibility' }, ['Retry now', 'Disconnect', 'Allow']],
])('offers what fits a ring that is %o', (ring, expected) => {
  expect(startCard({}, { ...RING, enabled: true, deviceId: 'a', ...ring }).buttons()).toEqual(expected);
});
