/** Mika's way into the application, from wherever the day has left her. */
import type { Page } from 'playwright-core';
import { isAppLanguage } from '../catalogs/languages.ts';
import { createTranslator, type Translate } from '../catalogs/translator.ts';
import { MIKA } from '../e2e/person.ts';
import { EMAILED_CODE } from '../standins/services/sign-in/emailed-code.ts';
import { commandKey, type Day } from './day.ts';

const MAIN_WINDOW = /\/window\/index\.html/;

/** The oldest of the main windows. Where all were closed or hidden, one is opened again. */
export async function mainWindow({ application }: Day): Promise<Page> {
  const windows = await application.control('windows');
  const isThere = windows.some(({ visible, address }) => visible && MAIN_WINDOW.test(address));
  if (!isThere) await application.control('activate');
  return application.page(MAIN_WINDOW);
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
export const PLACES = { chat: 1, todos: 3, files: 4 };

/** Whatever is open before it is closed. */
export async function openPlace(window: Page, day: Day, place: keyof typeof PLACES): Promise<void> {
  for (const _ of [1, 2, 3]) await window.keyboard.press('Escape');
  // The menu's keys act on the window that was pressed last.
  await window.mouse.click(2, 2);
  await window.keyboard.press(`Alt+${commandKey(day)}+${PLACES[place]}`);
}

/** A sign-in that somebody has begun is given up first. */
export async function signIn(window: Page): Promise<void> {
  const t = await textsOf(window);
  const soon = { timeout: 5_000 };
  await window.evaluate(() => globalThis.window.noriva.auth.cancelSignIn());
  await window.getByLabel(t('sign-in.email')).fill(MIKA, soon);
  await window.keyboard.press('Enter');
  await window.getByRole('heading', { name: t('sign-in.check-email') }).waitFor(soon);
  await window.getByRole('textbox').first().click(soon);
  await window.keyboard.type(EMAILED_CODE);
}
