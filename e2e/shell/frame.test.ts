import type { Page } from 'playwright-core';
import { describe, expect } from 'vitest';
import type { Route } from '../../main/shell/windows/window-tabs.ts';
import type { PlayedPlatform } from '../../standins/desktop/computer/platform.ts';
import type { RunningApplication } from '../../standins/desktop/driver/driver.ts';
import { mainWindows, test } from '../application.ts';
import { accountOf, JONAS, quit, signedInWindow, signIn, signOut } from '../person.ts';

const row = (window: Page, name: string) =>
  window.getByRole('navigation').getByRole('button', { name }).first();
/** Screens have tabs of their own. */
const tabRow = (window: Page) => window.locator('[data-tab-row="Tabs"]');
const tabs = (window: Page) => tabRow(window).getByRole('tab').allInnerTexts();
const frontTab = (window: Page) => tabRow(window).getByRole('tab', { selected: true }).innerText();
/** Some tell how much there is, on a line of its own. */
const heading = async (window: Page) =>
  (await window.getByRole('main').getByRole('heading').first().innerText()).split('\n')[0];
const edge = (window: Page, name: string) => window.getByRole('separator', { name });
const widthOf = async (window: Page, name: string) =>
  Number(await edge(window, name).getAttribute('aria-valuenow'));

async function drag(window: Page, name: string, by: number): Promise<void> {
  const box = await edge(window, name).boundingBox();
  if (!box) throw new Error(`There is no edge "${name}".`);
  const [x, y] = [box.x + box.width / 2, box.y + 40];
  await window.mouse.move(x, y);
  await window.mouse.down();
  await window.mouse.move(x + by / 2, y);
  await window.mouse.move(x + by, y);
  await window.mouse.up();
}

/** As a notification opens one. */
async function openWindow(
  application: RunningApplication,
  from: Page,
  route: Route,
  count = 2,
): Promise<Page> {
  const before = await mainWindows(application, count - 1);
  await from.evaluate((wanted) => window.noriva.window.openInNewWindow(wanted), route);
  const opened = (await mainWindows(application, count)).find((window) => !before.includes(window));
  if (!opened) throw new Error('No window was opened.');
  await accountOf(opened).waitFor();
  return opened;
}

describe.each<[PlayedPlatform, command: 'Meta' | 'Control', back: string]>([
  ['darwin', 'Meta', 'Meta+['],
  ['win32', 'Control', 'Alt+ArrowLeft'],
])('on %s', (platform, command, backKey) => {
  test('Back and Forward lead through places; tabs open, move to another window, and come back at the next start', async ({
    start,
  }) => {
    const application = await start({ platform });
    const window = await signedInWindow(application);
    const shows = (place: string) => expect.poll(() => heading(window)).toBe(place);
    const back = window.getByRole('button', { name: 'Back', exact: true });
    for (const place of ['Sessions', 'To Do', 'Files']) {
      await row(window, place).click();
      await shows(place);
    }
    for (const place of ['To Do', 'Sessions', 'Main chat']) {
      await window.keyboard.press(backKey);
      await shows(place);
    }
    expect(await back.isDisabled()).toBe(true);
    for (const place of ['Sessions', 'To Do', 'Files']) {
      await window.keyboard.press(`${command}+]`);
      await shows(place);
    }
    expect(await window.getByRole('button', { name: 'Forward', exact: true }).isDisabled()).toBe(true);
    for (const place of ['To Do', 'Sessions']) {
      await back.click();
      await shows(place);
    }

    await window.keyboard.press(`${command}+t`);
    await expect.poll(() => tabs(window)).toEqual(['Sessions', 'Main chat']);
    await row(window, 'Dictation').click({ modifiers: [command] });
    await expect.poll(() => tabs(window)).toEqual(['Sessions', 'Main chat', 'Dictation']);
    await window.keyboard.press('Control+Tab');
    await expect.poll(() => frontTab(window)).toBe('Sessions');
    await window.keyboard.press(`${command}+9`);
    await expect.poll(() => frontTab(window)).toBe('Dictation');

    await row(window, 'Dictation').click({ button: 'right' });
    await window.getByRole('menuitem', { name: 'Open in New Window' }).click();
    const [other] = (await mainWindows(application, 2)).filter((each) => each !== window);
    if (!other) throw new Error('No window was opened.');
    await expect.poll(() => heading(other)).toBe('Dictation');
    await window.getByRole('button', { name: 'Close Dictation' }).click();
    await expect.poll(() => tabs(window)).toEqual(['Sessions', 'Main chat']);

    await quit(application);
    const restored = await mainWindows(await start({ platform }), 2);
    for (const each of restored) await accountOf(each).waitFor();
    expect((await Promise.all(restored.map(tabs))).toSorted()).toEqual([[], ['Sessions', 'Main chat']]);
    const headings = async () => (await Promise.all(restored.map(heading))).toSorted();
    await expect.poll(headings).toEqual(['Dictation', 'Main chat']);
  });
});

test('columns are dragged and stepped, give way in a narrow window and come back when it grows', async ({
  start,
}) => {
  const window = await signedInWindow(await start({ platform: 'darwin' }));
  await row(window, 'Sessions').click();
  await drag(window, 'Resize sidebar', 40);
  expect(await widthOf(window, 'Resize sidebar')).toBe(276);
  await edge(window, 'Resize list').press('ArrowLeft');
  expect(await widthOf(window, 'Resize list')).toBe(344);

  await window.setViewportSize({ width: 880, height: 600 });
  await window.getByRole('button', { name: 'Show labels' }).waitFor();
  expect([await widthOf(window, 'Resize sidebar'), await widthOf(window, 'Resize list')]).toEqual([52, 374]);
  const forward = await window.getByRole('button', { name: 'Forward', exact: true }).boundingBox();
  const title = await window.getByRole('heading', { name: 'Sessions' }).boundingBox();
  expect((forward?.x ?? 0) + (forward?.width ?? 0)).toBe(166);
  expect(title?.x).toBeGreaterThan(166);
  await window.keyboard.press('Meta+b');
  await window.getByRole('button', { name: 'Show icons only' }).waitFor();
  await window.setViewportSize({ width: 1180, height: 760 });
  await expect.poll(() => widthOf(window, 'Resize list')).toBe(344);
  await window.setViewportSize({ width: 880, height: 600 });
  await window.getByRole('button', { name: 'Show labels' }).waitFor();
  await window.setViewportSize({ width: 1180, height: 760 });
  await expect.poll(() => widthOf(window, 'Resize sidebar')).toBe(276);

  await drag(window, 'Resize list', -200);
  expect(await edge(window, 'Resize list').isVisible()).toBe(false);
  await expect
    .poll(() => window.evaluate(() => globalThis.window.noriva.layout.get()))
    .toMatchObject({ listHidden: true });
  await window.reload();
  await window.getByRole('button', { name: 'Show list' }).click();
  await expect.poll(() => widthOf(window, 'Resize list')).toBe(344);
});

test('windows share the widths that pages remember, but not their columns', async ({ start }) => {
  const application = await start({ platform: 'darwin' });
  const withPanel: Route = { section: 'noriva', topic: 'harbour', companion: { topic: 'ferry' } };
  const window = await signedInWindow(application);
  const one = await openWindow(application, window, withPanel);
  const other = await openWindow(application, window, withPanel, 3);
  await drag(other, 'Resize Changes and Files', 30);
  await drag(other, 'Resize sidebar', 40);
  expect([await widthOf(one, 'Resize sidebar'), await widthOf(other, 'Resize sidebar')]).toEqual([236, 276]);
  const panel = await widthOf(other, 'Resize Changes and Files');
  await drag(one, 'Resize sidebar', 40);
  await expect.poll(() => widthOf(one, 'Resize Changes and Files')).toBe(panel);

  await one.keyboard.press('Escape');
  expect(await edge(one, 'Resize Changes and Files').count()).toBe(0);
});

test('a section that the account does not have leads to the main chat, without a step back', async ({
  start,
  services,
}) => {
  services.accountOf('user_mika').flags['experimental.dictation'] = false;
  const application = await start({ platform: 'darwin' });
  const window = await signedInWindow(application);
  const opened = await openWindow(application, window, { section: 'dictation' });
  await expect.poll(() => heading(opened)).toBe('Main chat');
  expect(await opened.getByRole('button', { name: 'Back', exact: true }).isDisabled()).toBe(true);
});

test('who signs out leaves nothing of the account on any page', async ({ start }) => {
  const application = await start({ platform: 'darwin' });
  const window = await signedInWindow(application);
  await window.evaluate(() => sessionStorage.setItem('noriva.question-choices:request', '{"picked":"Mika"}'));
  await row(window, 'Files').click();
  await window.keyboard.press('Meta+t');
  await row(window, 'To Do').click();
  const other = await openWindow(application, window, { section: 'files' });
  await signOut(window);

  for (const page of [window, other]) {
    await page.getByLabel('Email').waitFor();
    // Both follow a moment after the page is drawn.
    await expect
      .poll(() => page.evaluate(() => [document.title, sessionStorage.length]))
      .toEqual(['Noriva', 0]);
    expect(await page.content()).not.toMatch(/mika|aoyama/i);
  }
  await signIn(other, JONAS);
  for (const page of [window, other]) {
    await accountOf(page, 'Jonas Weber').waitFor();
    await expect.poll(async () => [await heading(page), await tabs(page)]).toEqual(['Main chat', []]);
    expect(await page.content()).not.toMatch(/mika|aoyama/i);
    expect(await page.getByRole('button', { name: 'Back', exact: true }).isDisabled()).toBe(true);
  }
});
