/** What a person does to come into the application and out of it, and where they look. */
import type { Locator, Page } from 'playwright-core';
import type { AppLanguage } from '../catalogs/languages.ts';
import type { BridgeObject } from '../main/bridge/tables/bridge-object.ts';
import type { RunningApplication } from '../standins/desktop/driver/driver.ts';
import { EMAILED_CODE } from '../standins/services/sign-in/emailed-code.ts';

declare global {
  interface Window {
    readonly noriva: BridgeObject;
  }
}

export const MIKA = 'mika@aoyama.example';
export const JONAS = 'jonas@weber.example';

export function mainWindow(application: RunningApplication): Promise<Page> {
  return application.page(/\/window\/index\.html/);
}

/** Any window but the dictation bar, which floats there all day. */
export async function isVisible({ control }: RunningApplication): Promise<boolean> {
  return (await control('windows')).some(
    ({ visible, address }) => visible && !address.includes('/dictation-bar/'),
  );
}

/** For the next start, which finds what this one has left. */
export async function quit({ control, exited }: RunningApplication): Promise<void> {
  await control('quit');
  await exited;
}

export async function askForCode(window: Page, email: string): Promise<void> {
  await window.getByLabel('Email').fill(email);
  await window.getByRole('button', { name: 'Continue', exact: true }).click();
  await window.getByText('Enter the code sent to').waitFor();
}

/** The boxes pass the typing on from one to the next, as they do for a person. */
export async function typeCode(window: Page, code: string): Promise<void> {
  await window.getByLabel('Digit 1').click();
  await window.keyboard.type(code);
}

export async function signIn(window: Page, email = MIKA): Promise<void> {
  await askForCode(window, email);
  await typeCode(window, EMAILED_CODE);
}

/** The first window, once somebody's name stands in it. */
export async function signedInWindow(application: RunningApplication): Promise<Page> {
  const window = await mainWindow(application);
  await signIn(window);
  await accountOf(window).waitFor();
  return window;
}

/** Whose window it is stands at the foot of its sidebar. */
export function accountOf(window: Page, name = 'Mika Aoyama'): Locator {
  return window.getByRole('navigation').getByRole('button', { name, exact: true });
}

export async function signOut(window: Page, name?: string): Promise<void> {
  await accountOf(window, name).click();
  await window.getByRole('menuitem', { name: 'Sign out' }).click();
  await window.getByRole('alertdialog').getByRole('button', { name: 'Sign out' }).click();
}

/**
 * What the page offers for some seconds, such as Undo, it offers for minutes from now on, until it loads again. On a
 * busy machine those seconds are over between two steps.
 */
export function lengthenOffers(window: Page): Promise<void> {
  return window.evaluate(() => {
    const { setTimeout } = globalThis;
    const start = (run: () => void, ms = 0, ...rest: unknown[]) =>
      setTimeout(run, ms > 5000 ? ms * 30 : ms, ...rest);
    Object.assign(globalThis, { setTimeout: start });
  });
}

/** What the core has of the words that stand unsent in this window, by now. */
export function keptDrafts(window: Page): Promise<string> {
  return window.evaluate(async () => JSON.stringify(await globalThis.window.noriva.drafts.read()));
}

export async function speak(window: Page, language: AppLanguage): Promise<void> {
  const shown = await window.evaluate(() => document.documentElement.lang);
  if (shown === language) return;
  const loaded = window.waitForEvent('load');
  // The page is gone before it hears that it is done.
  window.evaluate((chosen) => globalThis.window.noriva.general.setLanguage(chosen), language).catch(() => {});
  await loaded;
}
