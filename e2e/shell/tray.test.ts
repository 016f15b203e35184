import { readdirSync, rmSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect } from 'vitest';
import { APP_LANGUAGES } from '../../catalogs/languages.ts';
import { createTranslator, type TextKey, type Translate } from '../../catalogs/translator.ts';
import type { PlayedPlatform } from '../../standins/desktop/computer/platform.ts';
import type { RunningApplication } from '../../standins/desktop/driver/driver.ts';
import { buildSmallCore, type SmallCore } from '../../standins/desktop/driver/small-core.ts';
import { test } from '../application.ts';
import { accountOf, isVisible, mainWindow, quit, signedInWindow, signIn, speak } from '../person.ts';

let busyComputer: SmallCore;
beforeAll(async () => {
  busyComputer = await buildSmallCore('e2e/shell/busy-computer/core.ts');
});
afterAll(() => rmSync(busyComputer.folder, { recursive: true, force: true }));

const trayItem = ({ desktop }: RunningApplication) => desktop.getByRole('region', { name: 'Tray' });
const rowOf = (application: RunningApplication) => (name: string | RegExp) =>
  trayItem(application).getByRole('menuitem', { name, exact: true });

const listen = (window: Page) =>
  window.evaluate(() => {
    const heard: unknown[] = [];
    Object.assign(globalThis.window, { heard });
    globalThis.window.noriva.app.onNavigate((target) => heard.push(target));
  });
const heard = (window: Page) => window.evaluate(() => globalThis.window.heard);

describe.each<PlayedPlatform>(['darwin', 'win32'])('on %s', (platform) => {
  test('the tray item brings the application back, leads to its settings and ends it', async ({ start }) => {
    const application = await start({ platform });
    const row = rowOf(application);
    await signedInWindow(application);
    for (const language of ['ja-JP', 'zh-TW', 'en-US'] as const) {
      const t = createTranslator(language);
      await speak(await mainWindow(application), language);
      await (await mainWindow(application)).close();
      await expect.poll(() => isVisible(application)).toBe(false);
      await row(t('tray.open-noriva')).click();
      await expect.poll(() => isVisible(application)).toBe(true);

      const window = await mainWindow(application);
      await accountOf(window).waitFor();
      await listen(window);
      await row(t('account.settings')).click();
      await expect.poll(() => heard(window)).toEqual(['settings']);
    }
    // The browser may be gone before it has told of the click.
    row('Quit Noriva')
      .click()
      .catch(() => {});
    expect(await application.exited).toBe(0);
  });

  test('every row does what it says, in each language', async ({ start }) => {
    const application = await start({ platform, core: busyComputer.core });
    for (const language of APP_LANGUAGES) {
      await application.control('change', { languages: [language] });
      await application.control('activate');
      await takeNotesAndDictate(application, createTranslator(language), platform);
      await followEveryRow(application, createTranslator(language), platform);
    }
  });
});

/** Windows has no second line for a row. */
function named(label: string, sublabel: string, platform: PlayedPlatform): string {
  return platform === 'win32' ? `${label} (${sublabel})` : label;
}

async function followEveryRow(
  application: RunningApplication,
  t: Translate,
  platform: PlayedPlatform,
): Promise<void> {
  const row = rowOf(application);
  const rows: [label: string, sublabel: string | undefined, leadsTo: string][] = [
    [t('tray.needs-you-count', { count: 3 }), undefined, 'needs-you'],
    [
      t('chat.has-plan', { agent: 'Noriva' }),
      t('work.ask.steps', { count: 1 }),
      '{"plan":{"id":"move","sessionId":"trip"}}',
    ],
    ['Claude · Find a ferry that takes bicycles on…', t('work.activity.needs-you'), 'ferry'],
    ['Antigravity · Sort the photographs', t('work.activity.search'), 'files'],
    ['Codex · Rework the billing page', t('work.activity.edit'), 'billing'],
    ['Gemini · Answer Q&A letters', t('work.activity.other'), 'letters'],
    [t('tray.show-all', { count: 6 }), undefined, 'needs-you'],
    [t('tray.paste-last-dictation'), undefined, 'paste'],
    [t('tray.dictation-history'), undefined, 'dictation'],
    [t('tray.pause.turn-off'), undefined, 'settings-meetings'],
    [t('account.settings'), undefined, 'settings'],
    [t('tray.open-noriva'), undefined, 'windows'],
  ];
  const chosen = () => [...application.log().matchAll(/^\[chosen\] (.*)$/gm)].map(([, what]) => what);
  const before = chosen().length;
  for (const [label, sublabel] of rows) {
    const found = row(sublabel ? named(label, sublabel, platform) : label);
    if (sublabel) expect(await found.textContent()).toContain(sublabel);
    await found.click();
  }
  await expect.poll(() => chosen().slice(before)).toEqual(rows.map(([, , leadsTo]) => leadsTo));
}

async function takeNotesAndDictate(
  application: RunningApplication,
  t: Translate,
  platform: PlayedPlatform,
): Promise<void> {
  const row = rowOf(application);
  const microphone = (name: string) =>
    trayItem(application).getByRole('menuitemcheckbox', { name, exact: true });
  const startMeeting = row(named(t('tray.start-meeting-notes'), t('tray.shortcut-taken'), platform));
  await startMeeting.click();
  const notes = new RegExp(`^${t('tray.taking-notes', { app: 'Zoom', elapsed: String.raw`0:\d\d` })}$`);
  expect(await row(notes).isDisabled()).toBe(true);
  await row(t('tray.end-meeting')).click();

  for (const length of ['tray.pause.hour', 'tray.pause.tomorrow'] satisfies TextKey[]) {
    await startMeeting.waitFor();
    await row(t(length)).click();
    await row(new RegExp(`^${t('tray.resume-meeting-notes')}`)).click();
  }

  const key = t('dictation.key.right', { key: platform === 'win32' ? 'Alt' : '⌥' });
  const startDictation = row(`${t('tray.start-dictation')} · ${key}`);
  await startDictation.click();
  await row(t('tray.stop-dictation')).click();
  await startDictation.waitFor();

  const auto = microphone(t('tray.dictation-microphone-auto'));
  await microphone('Desk microphone').click();
  await expect.poll(() => auto.isChecked()).toBe(false);
  // Chosen once more, it stays chosen.
  for (const _time of ['first', 'second']) {
    await auto.click();
    await expect.poll(() => auto.isChecked()).toBe(true);
  }
}

test('a state that is still the same sets no menu again', async ({ start }) => {
  const application = await start({ platform: 'darwin', core: busyComputer.core });
  const row = rowOf(application);
  await row('Open Noriva').waitFor();
  const menusSet = () => application.log().match(/^\[menu set\]$/gm)?.length;
  const before = menusSet();
  for (let time = 0; time < 3; time += 1) await application.control('activate');
  await row(/^Start dictation/).click();
  await row('Stop dictation').waitFor();
  expect(menusSet()).toBe(Number(before) + 1);
});

test('the time of a meeting goes on in the menu, which stays as it is', async ({ start }) => {
  const application = await start({ platform: 'darwin', core: busyComputer.core });
  const row = rowOf(application);
  await row('Start meeting notes').click();
  await row(/^Taking notes · Zoom/).waitFor();
  const menusSet = () => application.log().match(/^\[menu set\]$/gm)?.length;
  const before = menusSet();
  await row(/ 0:(?!0[01])\d\d$/).waitFor();
  expect(menusSet()).toBe(before);
});

test('on Windows the item is pointed out once, and follows the colour of the taskbar', async ({
  start,
  home,
}) => {
  const options = { platform: 'win32' } as const;
  // The browser makes and removes folders there all the while: a look that fails is taken again.
  const icons = () => readdirSync(home, { recursive: true }).filter((file) => String(file).endsWith('.ico'));
  const hint = ({ desktop }: RunningApplication) =>
    desktop.getByRole('article', { name: 'Noriva is in the taskbar' });

  const first = await start(options);
  const picture = () => trayItem(first).locator('img').getAttribute('src');
  await hint(first).getByText('Drag it onto the taskbar').waitFor();
  await expect.poll(() => icons().length).toBe(2);
  const onLight = await picture();
  await first.control('change', { dark: true });
  await expect.poll(picture).not.toBe(onLight);
  const names = () =>
    icons()
      .map((file) => String(file).split('/').at(-1))
      .toSorted();
  await expect
    .poll(names)
    .toEqual(['active-dark-dev.ico', 'active-light-dev.ico', 'idle-dark-dev.ico', 'idle-light-dev.ico']);
  await quit(first);

  const second = await start(options);
  await rowOf(second)('Open Noriva').waitFor();
  expect(await hint(second).count()).toBe(0);
});

test('what the account may use reaches the windows and the menus', async ({ start }) => {
  const application = await start({ platform: 'darwin' });
  const window = await mainWindow(application);
  const offered = () => window.evaluate(() => globalThis.window.noriva.experiments.get());
  const thread = application.desktop.getByRole('menuitem', { name: 'Tovra Thread' });
  expect(await offered()).toEqual({ meetingCapture: false, flags: {}, announcements: [] });
  expect(await thread.count()).toBe(0);

  await signIn(window);
  await thread.waitFor();
  expect(await offered()).toMatchObject({ tovra: 'connected', flags: { context_layer: true } });
});
