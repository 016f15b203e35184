import { expect, test } from 'vitest';
import { JONAS, MIKA, startSetting } from '../../../standins/services/back-end/client.fixture.ts';
import { DICTATION_DEFAULTS } from '../../account/dictation/account-settings.ts';
import { scratchFolder } from '../../base/fixtures/scratch-folder.fixture.ts';
import { createComputer } from '../fixtures/computer.fixture.ts';
import { createDictationPrefs } from './prefs-store.ts';

const READ = 'GET /users/settings';
const SAVE = 'PUT /users/settings/dictation';

async function start() {
  const setting = await startSetting();
  const computer = createComputer({ ...setting, folder: scratchFolder() });
  const prefs = createDictationPrefs(computer.file);
  const extrasOf = (owner: string) => setting.services.accountOf(owner).settings.extras;
  return { ...setting, ...computer, prefs, extrasOf };
}

test('what was chosen here is offered to the first account once, and to no other', async () => {
  const { dictation, accountSync, signIn, services, prefs, extrasOf } = await start();
  dictation.setPrefs({ cleanup: 'medium', historyDays: 0, keepAudio: false });
  await Promise.all([accountSync.pull(), accountSync.pull()]);
  await accountSync.pull();
  expect(services.received.map(({ method }) => method)).toEqual(['PUT', 'GET']);
  expect(extrasOf(MIKA).dictation).toMatchObject({ cleanup: 'medium', historyDays: 0 });
  expect([prefs.historyDays(MIKA), prefs.historyDays(JONAS)]).toEqual([0, -1]);

  Object.assign(signIn, { owner: JONAS, generation: 2 });
  await accountSync.pull();
  expect(extrasOf(JONAS).dictation).toBeUndefined();
  expect(prefs.get()).toMatchObject({ cleanup: 'light', historyDays: 30, keepAudio: true });
});

test('an answer never undoes a later change', async () => {
  const { accountSync, services, prefs } = await start();
  const [read, saved] = [services.hold(READ), services.hold(SAVE)];
  const older = [accountSync.pull(), read.arrived.then(() => accountSync.push({ cleanup: 'none' }))];
  await saved.arrived;
  await accountSync.push({ cleanup: 'medium' });
  read.release();
  saved.release();
  await Promise.all(older);
  expect(prefs.get().cleanup).toBe('medium');
});

test('nor does one that was read while the change was on its way', async () => {
  const { accountSync, services, prefs, extrasOf } = await start();
  await accountSync.pull();
  await accountSync.push({ cleanup: 'medium' });
  const [read, saved] = [services.hold(READ), services.hold(SAVE)];
  const pushing = accountSync.push({ cleanup: 'none' });
  await saved.arrived;
  // What the back end answers to a read that overtakes the write.
  Object.assign(extrasOf(MIKA), { dictation: { ...DICTATION_DEFAULTS, cleanup: 'medium' } });
  const pulling = accountSync.pull();
  await read.arrived;
  saved.release();
  await pushing;
  read.release();
  await pulling;
  expect(prefs.get().cleanup).toBe('none');
});

test('a push says when it did not take; a pull says nothing', async () => {
  const { accountSync, services, signIn, prefs } = await start();
  services.disturb(READ, { status: 403 });
  services.disturb(SAVE, { status: 400 });
  await accountSync.pull();
  await expect(accountSync.push({ cleanup: 'none' })).rejects.toThrow('Dictation settings were not saved');

  const saved = services.hold(SAVE);
  const pushing = accountSync.push({ cleanup: 'none' });
  await saved.arrived;
  signIn.owner = JONAS;
  saved.release();
  await expect(pushing).rejects.toThrow('Dictation account changed');
  expect(prefs.get().cleanup).toBe('light');
});
