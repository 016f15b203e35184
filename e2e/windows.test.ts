import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { APP_LANGUAGES, type AppLanguage } from '../catalogs/languages.ts';
import { createTranslator, type Translate } from '../catalogs/translator.ts';
import type { BridgeObject } from '../main/bridge/tables/bridge-object.ts';
import { type RunningApplication, startApplication } from '../standins/desktop/driver.ts';
import type { PlayedPlatform } from '../standins/desktop/platform.ts';
import { type Services, startServices } from '../standins/services/services.ts';
import { accountOf, mainWindow, signIn } from './person.ts';

declare global {
  interface Window {
    readonly noriva: BridgeObject;
    /** What the core told the page of a menu's command. */
    heard: unknown[];
  }
}

let services: Services;
let home: string;
let application: RunningApplication;

beforeEach(async () => {
  services = await startServices();
  home = mkdtempSync(join(tmpdir(), 'noriva-home-'));
});

afterEach(async () => {
  await application.stop();
  await services.stop();
  rmSync(home, { recursive: true, force: true, maxRetries: 5 });
});

async function start(platform: PlayedPlatform): Promise<void> {
  application = await startApplication({ home, services: services.origin, platform });
}

async function quit(): Promise<void> {
  await application.control('quit');
  await application.exited;
}

/** The pages of the main windows. */
async function windows(count: number): Promise<Page[]> {
  const pages = () =>
    application.desktop
      .context()
      .pages()
      .filter((page) => page.url().includes('/window/index.html'));
  await expect.poll(() => pages().length).toBe(count);
  return pages();
}

/** The desktop lies behind the window, where it is hardly ever drawn: a click would wait for that. */
async function choose(item: string): Promise<void> {
  const menu = application.desktop.getByRole('region', { name: 'Application menu' });
  const row = menu.getByRole('menuitem', { name: item, exact: true });
  await row
    .or(menu.getByRole('menuitemcheckbox', { name: item, exact: true }))
    .last()
    .dispatchEvent('click');
}

/** Every item that tells the window in front something, with what its page hears. */
function itemsOf(t: Translate): [item: string, heard: unknown][] {
  return [
    [t('menu.new-conversation', { agent: 'Claude' }), 'new-claude'],
    [t('menu.new-conversation', { agent: 'Codex' }), 'new-codex'],
    [t('menu.new-topic'), 'new-topic'],
    [t('menu.settings'), 'settings'],
    ['Noriva', 'noriva'],
    [t('menu.sessions'), 'sessions'],
    [t('menu.todos'), 'todos'],
    [t('menu.files'), 'files'],
    [t('menu.new-tab'), { kind: 'new' }],
    [t('menu.close-tab'), { kind: 'close' }],
    [t('menu.previous-tab'), { kind: 'step', by: -1 }],
    [t('menu.next-tab'), { kind: 'step', by: 1 }],
    [t('menu.report-problem'), 'report a problem'],
    ['Attach Files…', 'attach files'],
    [t('menu.show-icons-only'), 'toggle the sidebar'],
    [t('menu.toggle-list'), 'toggle the list'],
  ];
}

/** Besides the window's page, which does what it is told. It can't take files yet. */
function listen(window: Page): Promise<void> {
  return window.evaluate(async () => {
    const { app, window: own } = globalThis.window.noriva;
    const heard: unknown[] = [];
    const hear = (event: unknown) => void heard.push(event);
    app.onNavigate(hear);
    own.onTab(hear);
    app.onReportProblem(() => hear('report a problem'));
    app.onAttachFiles(() => hear('attach files'));
    app.onToggleSidebar(() => hear('toggle the sidebar'));
    app.onToggleList(() => hear('toggle the list'));
    Object.assign(globalThis.window, { heard });
    await own.setCanAttach(true);
  });
}

async function speak(window: Page, language: AppLanguage): Promise<void> {
  const shown = await window.evaluate(() => document.documentElement.lang);
  if (shown === language) return;
  const loaded = window.waitForEvent('load');
  await window
    .evaluate((chosen) => globalThis.window.noriva.general.setLanguage(chosen), language)
    .catch(() => {});
  await loaded;
}

const numberOfTabs = (window: Page) =>
  window.evaluate(async () => (await globalThis.window.noriva.window.getState()).tabs.length);

describe.each<PlayedPlatform>(['darwin', 'win32'])('on %s', (platform) => {
  test('windows come back with their tabs, except one that was closed', async () => {
    await start(platform);
    await signIn(await mainWindow(application));
    await accountOf(await mainWindow(application)).waitFor();
    await choose('New Tab');
    await choose('New Window');
    await windows(2);
    await choose('New Window');
    await windows(3);
    await choose('New Tab');
    await choose('New Tab');
    for (const window of await windows(3)) if ((await numberOfTabs(window)) === 1) await window.close();
    await windows(2);
    await quit();

    await start(platform);
    const restored = await windows(2);
    expect((await Promise.all(restored.map(numberOfTabs))).toSorted()).toEqual([2, 3]);
  });

  test('every item of the menu does what it says, in each language', async () => {
    await start(platform);
    const window = await mainWindow(application);
    await signIn(window);
    await accountOf(window).waitFor();
    // Then "Close Tab" closes a tab, and not the window.
    await choose('New Tab');
    await expect.poll(() => numberOfTabs(window)).toBe(2);
    for (const language of APP_LANGUAGES) {
      await speak(window, language);
      await listen(window);
      const t = createTranslator(language);
      const items = itemsOf(t);
      for (const [item] of items) await choose(item);
      await expect
        .poll(() => window.evaluate(() => globalThis.window.heard))
        .toEqual(items.map(([, heard]) => heard));
      const rail = application.desktop.getByRole('menuitemcheckbox', { name: t('menu.show-icons-only') });
      const labels = window.getByRole('button', { name: t('app.show-labels'), exact: true });
      await expect
        .poll(async () => (await rail.first().isChecked()) === (await labels.isVisible()))
        .toBe(true);
    }
    const quitItem = platform === 'darwin' ? 'menu.quit' : 'menu.exit';
    // The browser may be gone before it has told of the click.
    choose(createTranslator('zh-TW')(quitItem, { app: 'Noriva Dev' })).catch(() => {});
    expect(await application.exited).toBe(0);
  });
});
