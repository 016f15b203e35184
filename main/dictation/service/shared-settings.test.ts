import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { createHandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import type { DictationPrefs } from '../dictation-prefs.ts';
import { createSharedSettings, type DictationAccountSync } from './shared-settings.ts';

const PREFS: DictationPrefs = {
  toggle: { kind: 'modifier', which: 'rightOption' },
  hold: null,
  pasteLast: null,
  copyLast: null,
  cleanup: 'light',
  languages: 'auto',
  historyDays: 30,
  keepAudio: true,
  bar: 'always',
  microphone: null,
};

function settingsWith(account: Partial<DictationAccountSync> = {}, takes = true) {
  const clock = createHandClock();
  const done: string[] = [];
  let generation = 1;
  const shared = createSharedSettings({
    schedule: clock.schedule,
    general: { pauseShortcuts: () => undefined },
    dictation: {
      settings: () => ({ prefs: PREFS, inputs: [], permissions: null }),
      setPrefs(change) {
        done.push(`here ${Object.keys(change)}`);
        return takes ? { prefs: PREFS } : { prefs: PREFS, problem: { kind: 'same-key' } };
      },
    },
    dictationAccountSync: {
      pull: async () => undefined,
      allowed: () => true,
      generation: () => generation,
      push: async (change) => {
        done.push(`account ${Object.keys(change)}`);
      },
      ...account,
    },
  });
  const signInAgain = () => {
    generation += 1;
  };
  return { ...shared, clock, done, signInAgain };
}

test('the settings don’t wait long for the account', async () => {
  const { getSettings, clock } = settingsWith({ pull: () => new Promise(() => undefined) });
  const settings = getSettings();
  expect(clock.untilNext()).toBe(1500);
  clock.pass(1500);
  await expect(settings).resolves.toMatchObject({ prefs: PREFS });
});

test('an answer of the account ends the wait', async () => {
  const { getSettings, clock } = settingsWith();
  await getSettings();
  expect(clock.untilNext()).toBeUndefined();
});

test('a change is parted between this computer and the account', async () => {
  const { setPrefs, done } = settingsWith();
  await setPrefs({ bar: 'always', cleanup: 'none' });
  await setPrefs({ hold: null });
  expect(done).toEqual(['here bar', 'account cleanup', 'here hold']);
  const local = settingsWith({ allowed: () => false });
  await local.setPrefs({ bar: 'always', cleanup: 'none' });
  expect(local.done).toEqual(['here bar,cleanup']);
});

test('what this computer refuses doesn’t reach the account', async () => {
  const { setPrefs, done } = settingsWith({}, false);
  await expect(setPrefs({ hold: null, cleanup: 'none' })).resolves.toMatchObject({
    problem: { kind: 'same-key' },
  });
  expect(done).toEqual(['here hold']);
});

test('changes reach the account one behind the other, each for its own sign-in', async () => {
  const { setPrefs, signInAgain, done } = settingsWith({
    async push(change) {
      const [field] = Object.keys(change);
      done.push(`${field} begins`);
      await nextTurn();
      done.push(`${field} ends`);
      if (field === 'cleanup') throw new Error('Dictation settings were not saved');
      signInAgain();
    },
  });
  const changes = [{ cleanup: 'none' }, { keepAudio: false }, { historyDays: 7 }] as const;
  const outcomes = await Promise.allSettled(changes.map(setPrefs));
  expect(done).toEqual(['cleanup begins', 'cleanup ends', 'keepAudio begins', 'keepAudio ends']);
  expect(outcomes).toMatchObject([
    { reason: new Error('Dictation settings were not saved') },
    { value: { prefs: PREFS } },
    { reason: new Error('Dictation account changed') },
  ]);
});
