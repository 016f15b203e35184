/** Mika's way into the application, from wherever the day has left her. */
import type { Page } from 'playwright-core';
import { isAppLanguage } from '../catalogs/languages.ts';
import { createTranslator, type Translate } from '../catalogs/translator.ts';
import { once } from '../e2e/agents/example-project.ts';
import { MIKA } from '../e2e/person.ts';
import { MAIN_CHAT_ROUTE, type Route, type RouteSection } from '../main/shell/windows/window-tabs.ts';
import { EMAILED_CODE } from '../standins/services/sign-in/emailed-code.ts';
import { commandKey, type Day } from './day.ts';

/** Also on a machine that has much else to do. */
const DRAWN_WITHIN_MS = 90_000;
const MAIN_WINDOW = /\/window\/index\.html/;

/** The oldest of the main windows. Where all were closed or hidden, one is opened again. */
export async function mainWindow({ application }: Day): Promise<Page> {
  const windows = await application.control('windows');
  const isThere = windows.some(({ visible, address }) => visible && MAIN_WINDOW.test(address));
  if (!isThere) await application.control('activate');
  return application.page(MAIN_WINDOW);
}

/** All that can be seen. */
export async function mainWindows({ application }: Day): Promise<Page[]> {
  const windows = await application.control('windows');
  const seen = windows.filter(({ visible }) => visible).map(({ address }) => address);
  const pages = application.desktop.context().pages();
  return pages.filter((page) => MAIN_WINDOW.test(page.url()) && seen.includes(page.url()));
}

/** Another main window, at the given place. */
export async function openWindow(from: Page, route: Route): Promise<Page> {
  const known = from.context().pages();
  const isNew = (page: Page) => !known.includes(page) && MAIN_WINDOW.test(page.url());
  await from.evaluate((place) => globalThis.window.noriva.window.openInNewWindow(place), route);
  const window = await once(() => from.context().pages().find(isNew));
  await window.getByRole('main').first().waitFor({ timeout: DRAWN_WITHIN_MS });
  return window;
}

/** In the language that the window shows. */
export async function textsOf(window: Page): Promise<Translate> {
  const language = await window.evaluate(() => document.documentElement.lang);
  return createTranslator(isAppLanguage(language) ? language : 'en-US');
}

export async function isSignedIn(window: Page): Promise<boolean> {
  const { status } = await window.evaluate(() => globalThis.window.noriva.auth.getState());
  return status === 'signed_in';
}

/** The places by their keys in the menu. */
export const PLACES = { noriva: 1, todos: 3, files: 4 } satisfies Partial<Record<RouteSection, number>>;

export async function routeOf(window: Page): Promise<Route> {
  const { tabs, active } = await window.evaluate(() => globalThis.window.noriva.window.getState());
  return tabs[active]?.route ?? MAIN_CHAT_ROUTE;
}

/** Whatever is open before it is closed. */
export async function openPlace(window: Page, day: Day, place: keyof typeof PLACES): Promise<void> {
  for (const _ of [1, 2, 3]) await window.keyboard.press('Escape');
  // The menu's keys act on the window that was pressed last.
  await window.mouse.click(2, 2);
  await window.keyboard.press(`Alt+${commandKey(day)}+${PLACES[place]}`);
}

/** Where the list beside the detail was folded away. */
export async function unfoldList(window: Page): Promise<void> {
  const t = await textsOf(window);
  const folded = window.getByRole('button', { name: t('app.show-list'), exact: true });
  if (await folded.isVisible()) await folded.click();
}

/** A sign-in that somebody has begun is given up first. */
export async function signIn(window: Page): Promise<void> {
  const t = await textsOf(window);
  const soon = { timeout: 5_000 };
  await window.evaluate(() => globalThis.window.noriva.auth.cancelSignIn());
  // A menu that is still open would take the keys.
  await window.mouse.click(2, 2);
  await window.getByLabel(t('sign-in.email')).fill(MIKA, soon);
  await window.keyboard.press('Enter');
  await window.getByRole('heading', { name: t('sign-in.check-email') }).waitFor(soon);
  await window.getByRole('textbox').first().click(soon);
  await window.keyboard.type(EMAILED_CODE);
}
