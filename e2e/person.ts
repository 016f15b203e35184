/** What a person does at the sign-in, for tests that begin there. */
import type { Locator, Page } from 'playwright-core';
import type { RunningApplication } from '../standins/desktop/driver.ts';
import { EMAILED_CODE } from '../standins/services/sign-in/emailed-code.ts';

export const MIKA = 'mika@aoyama.example';
export const JONAS = 'jonas@weber.example';

export function mainWindow(application: RunningApplication): Promise<Page> {
  return application.page(/\/window\/index\.html/);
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
  await window.bringToFront();
  await askForCode(window, email);
  await typeCode(window, EMAILED_CODE);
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
