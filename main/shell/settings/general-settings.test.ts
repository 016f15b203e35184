import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createRecordFile } from '../../base/record-file.ts';
import { createGeneral, HELP_ADDRESSES, shownVersion } from './general-settings.ts';
import type { GeneralState, ShortcutProblem } from './general-state.ts';

/** A Japanese Windows computer whose settings file holds this. */
function run({ stored = '{}', unavailable }: { stored?: string; unavailable?: string } = {}) {
  const path = join(mkdtempSync(join(tmpdir(), 'general-')), 'general.json');
  writeFileSync(path, stored);
  const done: unknown[] = [];
  const announced: GeneralState[] = [];
  let openAtLogin = false;
  const problem: ShortcutProblem = { kind: 'taken' };
  // The platform decides which notification settings address is opened, and the system languages
  // what "system" comes to.
  const general = createGeneral({
    platform: 'win32',
    prefs: createRecordFile(path, (value): value is string | boolean => typeof value === 'string'),
    setThemeSource: (appearance) => done.push(appearance),
    language: { system: () => ['ja', 'en'], show: (language) => done.push(language) },
    loginItem: {
      unavailable: () => unavailable,
      get: () => openAtLogin,
      // Kept in the closure, so the state read after a change reports what was set.
      set(open) {
        openAtLogin = open;
      },
    },
    shortcuts: {
      start: () => done.push('shortcuts'),
      state: () => ({ open: { accelerator: null, status: 'off' } }),
      // Refuses whatever key is given, so the way a problem travels back can be checked.
      set: () => ({ problem }),
      pause: () => {},
    },
    update: () => undefined,
    checkForUpdates: () => {},
    restartToUpdate: () => {},
    version: shownVersion('1.4.0', '0123456789abcdef'),
    openExternal: async (address) => void done.push(address),
    openGuide: () => void done.push('guide'),
    notificationsRefused: () => false,
    onChange: (state) => announced.push(state),
  });
  return { general, done, announced };
}

test('a computer without settings follows the system', () => {
  // Neither value is a valid choice, so both read as "system" instead of failing.
  const { general, done } = run({ stored: '{"appearance":"purple","language":7}' });
  general.start();
  // Starting applies the theme and then the shortcuts; the language isn't shown from here.
  expect(done).toEqual(['system', 'shortcuts']);
  expect(general.get()).toEqual({
    appearance: 'system',
    language: 'system',
    openAtLogin: false,
    shortcuts: { open: { accelerator: null, status: 'off' } },
    version: '1.4.0 (0123456)',
    update: { status: 'idle' },
  });
});

test('each change takes effect and is told to the pages', () => {
  const { general, done, announced } = run();
  general.setAppearance('dark');
  general.setLanguage('zh-TW');
  general.setLanguage('system');
  expect(general.setOpenAtLogin(true)).toMatchObject({
    appearance: 'dark',
    language: 'system',
    openAtLogin: true,
  });
  // The state keeps the choice "system", while what is shown is the language it resolves to: "ja"
  // from the computer's list gives "ja-JP".
  expect(done).toEqual(['dark', 'zh-TW', 'ja-JP']);
  // One state for each of the four changes, the first and last carrying the unchanged language.
  // This stands before the shortcut call because a refused shortcut announces a state too.
  expect(announced.map(({ language }) => language)).toEqual(['system', 'zh-TW', 'system', 'system']);
  expect(general.setShortcut('open', 'Alt+K')).toEqual({ state: general.get(), problem: { kind: 'taken' } });
});

test('a copy that cannot open at login says why, and does not', () => {
  const { general } = run({ unavailable: 'Only in the installed app.' });
  const state = { openAtLogin: null, loginReason: 'Only in the installed app.' };
  // With a reason present the login item is neither set nor asked, and null tells the pages that
  // there is no choice to show.
  expect(general.setOpenAtLogin(true)).toMatchObject(state);
});

test('help opens where it is', async () => {
  const { general, done } = run();
  await general.openHelp('guide');
  await general.openHelp('support');
  await general.openNotificationSettings();
  // The guide has its own opener; the other two go out as external addresses, the last one in its
  // Windows form.
  expect(done).toEqual(['guide', HELP_ADDRESSES.support, 'ms-settings:notifications']);
});
