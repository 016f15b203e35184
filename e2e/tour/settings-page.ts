/*
 * Brings the main window to one page of the settings, by way of the account menu when their
 * navigation isn't showing yet. Everything but the account is found by its translated name.
 */
import type { TextKey } from '../../catalogs/translator.ts';
import { accountOf } from '../person.ts';
import type { Visit } from './stop.ts';

/** Whether the settings are open already or not. */
export async function openSettingsPage({ window, t }: Visit, page: TextKey): Promise<void> {
  const pages = window.getByRole('navigation', { name: t('settings.pages') });
  if (!(await pages.isVisible())) {
    await accountOf(window).click();
    await window.getByRole('menuitem', { name: t('account.settings') }).click();
  }
  // Exact, so that a page whose name is part of another's is still found alone.
  await pages.getByRole('button', { name: t(page), exact: true }).click();
}
