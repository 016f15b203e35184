/*
 * Runs the setup and the ring's offer against a pretended bridge and a clock moved by hand, from
 * the first missing permission to the closed panel. startSetup builds the bar, and its computer
 * object holds what the bridge answers: a test changes that object, then passes time or sends an
 * event so that the bar asks again. Each step has to be awaited before its result is read, since
 * the answers are promises. The pure rules of setup-steps are checked directly, without a bar.
 */
import { describe, expect, it } from 'vitest';
import type { BarRequests, LatestDictation } from '../../../main/dictation/bar/bar-bridge.ts';
import type { DictationPermissions } from '../../../main/dictation/dictation-permissions.ts';
import { IDLE_STATE } from '../../../main/dictation/dictation-state.ts';
import { settle } from '../../kit/page.fixture.ts';
import { ALLOWED, CONFIG, RING, startBar } from '../bar.fixture.ts';
import type { SteadyState } from '../bridge-state.ts';
import { isInvited } from '../ring/ring-offer.ts';
import { PERMISSION_POLL_MS, PRACTICE_SHOWN_MS, SET_MS } from './setup.ts';
import { opensSetup, setupSteps } from './setup-steps.ts';

/**
 * Lacks the microphone alone; accessibility stays granted, which is why a ring's dictation doesn't
 * open the setup with it.
 */
const DEAF: DictationPermissions = { ...ALLOWED, microphone: 'denied' };
const NEARBY = { ...RING, devices: [{ id: 'a', name: 'Ring', rssi: -50 }] };
/**
 * A generation stands for one connection here: the tests change it alone to pretend that the same
 * ring has connected again.
 */
const CONNECTED = { ...NEARBY, enabled: true, deviceId: 'a', status: 'ready', generation: '1' } as const;
const refuse = () => Promise.reject(new Error('No.'));

/**
 * The answers given by a test replace the defaults of the same name, as they are spread last.
 */
async function startSetup(permissions: DictationPermissions, answers: Partial<BarRequests> = {}) {
  // Read anew at each request, so a change to it shows at the bar's next question and not before.
  const computer = {
    permissions,
    latest: { id: 'old', text: 'Yesterday.', source: 'ring' } as LatestDictation,
  };
  const bar = startBar({
    getConfig: async () => CONFIG,
    permissions: async () => computer.permissions,
    latest: async () => computer.latest,
    ringSetupActive: async () => undefined,
    ...answers,
  });
  // Lets the first answers arrive; the panel opens only once the permissions are known.
  await settle();
  return {
    ...bar,
    computer,
    shown: bar.setup.state.get,
    invited: () => isInvited(bar.core.known.get(), bar.ringOffer.state.get()),
    // The new dictation has to be in place before the event, because the event carries no words:
    // it makes the setup ask for the latest one.
    dictate(id: string, text: string, source: LatestDictation['source'] = 'mic') {
      computer.latest = { id, text, source };
      return bar.tell('onHistoryChange');
    },
  };
}

describe('the first use', () => {
  it('leads from a missing permission over a try to its end, and then rests', async () => {
    const { clock, computer, shown, dictate, tell } = await startSetup(DEAF);
    expect(shown().open).toBe(true);

    // No event tells of the granted permission. The next poll, one second later, has to find it.
    computer.permissions = ALLOWED;
    clock.pass(PERMISSION_POLL_MS);
    await settle();
    // The dictation with the id 'old' became the baseline when the permissions were complete, so
    // hearing of it again is no try. Neither is a new dictation without words.
    await tell('onHistoryChange');
    await dictate('silent', '');
    expect(shown().practice).toBeUndefined();

    await dictate('new', 'Hello.');
    expect(shown()).toMatchObject({ practice: 'Hello.', done: false });
    // The words stand for 1,500 ms, then the closing card for 4,000 ms. After that no timer may be
    // left, which shows that the permission poll has ended too.
    clock.pass(PRACTICE_SHOWN_MS);
    expect(shown()).toMatchObject({ open: true, done: true });
    clock.pass(SET_MS);
    expect(shown()).toEqual({ open: false, ringStep: false, done: false });
    expect(clock.untilNext()).toBeUndefined();
  });

  it('offers itself only once', async () => {
    // The first known permissions use up the one offer. A later change, even to a second missing
    // permission, must not bring back a panel that was hidden.
    const { setup, shown, tell } = await startSetup(DEAF);
    setup.hide();
    await tell('onPermissionsChange', { ...DEAF, accessibility: 'denied' });
    expect(shown().open).toBe(false);
  });

  const IDLE = { phase: 'idle' } as const;
  const REFUSED = { phase: 'idle', notice: { kind: 'micPermission' } } as const;
  // Each row holds the state before, the state after, the permissions, and whether the setup
  // opens. A ring needs accessibility but not the computer's microphone, unknown permissions open
  // nothing, and a notice that was already there doesn't open the panel a second time.
  it.each<[SteadyState, SteadyState, DictationPermissions | null, boolean]>([
    [IDLE, { phase: 'listening' }, DEAF, true],
    [IDLE, { phase: 'listening' }, ALLOWED, false],
    [IDLE, { phase: 'listening' }, null, false],
    [IDLE, { phase: 'listening', source: 'ring' }, DEAF, false],
    [IDLE, { phase: 'listening', source: 'ring' }, { ...ALLOWED, accessibility: 'denied' }, true],
    [IDLE, REFUSED, DEAF, true],
    [REFUSED, REFUSED, DEAF, false],
  ])('opens for a dictation that lacks a permission (%#)', (before, after, permissions, opens) => {
    expect(opensSetup(before, after, permissions)).toBe(opens);
  });

  // The statuses stand in the order microphone, accessibility, try. The first step that isn't done
  // is 'now', and the open ones after it wait.
  it('asks for one thing at a time', () => {
    const statuses = (permissions: DictationPermissions) =>
      setupSteps(permissions, false).map(({ status }) => status);
    expect(statuses({ ...DEAF, accessibility: 'notDetermined' })).toEqual(['now', 'wait', 'wait']);
    expect(statuses(DEAF)).toEqual(['now', 'done', 'wait']);
    expect(statuses(ALLOWED)).toEqual(['done', 'done', 'now']);
  });
});

describe('the ring', () => {
  it('is looked for once, and invites while nothing else goes on', async () => {
    const { tell, invited, inputsOf } = await startSetup(ALLOWED);
    await tell('onRingChange', RING);
    expect(invited()).toBe(false);
    await tell('onRingChange', NEARBY);
    expect(invited()).toBe(true);
    // A notice takes the invitation away for as long as it stands, and so does a live meeting
    // further down.
    await tell('onState', { ...IDLE_STATE, notice: { kind: 'noTextField' } });
    expect(invited()).toBe(false);
    await tell('onState', IDLE_STATE);
    expect(invited()).toBe(true);
    await tell('onConfig', { ...CONFIG, meetingLive: true });
    expect(invited()).toBe(false);
    // One scan for all the changes above: neither the found ring nor the later states start
    // another.
    expect(inputsOf('ringAction')).toEqual(['scan']);
  });

  it('is neither looked for nor offered to somebody who has declined', async () => {
    const getConfig = async () => ({ ...CONFIG, ringSetup: { connected: false, dismissed: true } });
    const { tell, invited, inputsOf } = await startSetup(ALLOWED, { getConfig });
    await tell('onRingChange', NEARBY);
    expect([invited(), inputsOf('ringAction')]).toEqual([false, []]);
  });

  // Both requests fail here. A failed scan mustn't stand in the way of a ring that is nearby, and
  // a dismissal that wasn't stored leaves the invitation and ends the dismissing state, so it can
  // be tried again.
  it('invites after a scan that failed, and stays when its dismissal is not stored', async () => {
    const { tell, invited, ringOffer } = await startSetup(ALLOWED, {
      ringAction: refuse,
      dismissRingSetup: refuse,
    });
    await tell('onRingChange', RING);
    await ringOffer.dismissRing();
    expect(invited()).toBe(true);
    expect(ringOffer.state.get()).toMatchObject({
      discoveryFailed: true,
      dismissFailed: true,
      dismissing: false,
    });
  });

  it('is tried only by its own dictation on this connection, and keeps the panel until it is dismissed', async () => {
    const dismissRingSetup = async () => true;
    const { tell, dictate, shown, clock, ringOffer, inputsOf } = await startSetup(ALLOWED, {
      dismissRingSetup,
    });
    await tell('onRingSetupOpen');
    await tell('onRingChange', CONNECTED);
    // With the ring being set up, words from another source are passed over, though they are newer
    // than the baseline.
    await dictate('keys', 'With the keys.');
    expect(shown().practice).toBeUndefined();
    await dictate('first', 'With the ring.', 'ring');
    // Long enough for the closing card to come and go in a setup with the keys. The ring's panel
    // starts neither timer.
    clock.pass(PRACTICE_SHOWN_MS + SET_MS);
    expect(shown()).toEqual({ open: true, ringStep: true, done: false, practice: 'With the ring.' });

    // Another generation begins the try again: the words go, and the latest dictation, 'first',
    // becomes the new baseline. So 'second' counts after the next connection.
    await tell('onRingChange', { ...CONNECTED, generation: '2' });
    expect(shown().practice).toBeUndefined();
    await tell('onRingChange', { ...CONNECTED, generation: '3' });
    await dictate('second', 'Once more.', 'ring');
    expect(shown().practice).toBe('Once more.');

    await ringOffer.dismissRing();
    // The keys are taken once and given back once, although the setup began again twice in
    // between.
    expect([shown().open, inputsOf('ringSetupActive')]).toEqual([false, [true, false]]);
  });

  // Two ways out: the request to take the keys is rejected, or the ring's state says that rings
  // aren't supported.
  it.each([
    ['the window can’t take the keys', { ringSetupActive: refuse }, RING],
    ['rings are no longer supported', {}, { ...RING, supported: false }],
  ])('has its setup closed when %s', async (_case, answers, ring) => {
    const { tell, shown } = await startSetup(ALLOWED, answers);
    // Not awaited yet, so that the panel is seen open before the refusal can arrive.
    const opened = tell('onRingSetupOpen');
    expect(shown().open).toBe(true);
    await Promise.all([opened, tell('onRingChange', ring)]);
    expect(shown().open).toBe(false);
  });
});
