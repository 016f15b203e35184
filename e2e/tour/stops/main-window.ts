/*
 * Goes through what the sidebar and the account's menu lead to. Two functions build most of the
 * stops: one clicks a row and waits for a heading in `main`, the other opens the menu, picks an
 * item and waits for a selector. The plain look at the dictation section comes before the imported
 * stops, which add sentences to it.
 */
import type { TextKey } from '../../../catalogs/translator.ts';
import { accountOf } from '../../person.ts';
import type { Stop, Visit } from '../stop.ts';
import { DICTATION_HISTORY } from './dictation-history.ts';

/** What a row of the sidebar leads to. */
function behindRow(name: string, label: TextKey): Stop {
  return {
    name,
    async reach({ window, t }) {
      await window
        .getByRole('navigation')
        .getByRole('button', { name: t(label) })
        .first()
        .click();
      // Any heading will do, so a section without one in `main` could not be reached this way.
      await window.getByRole('main').getByRole('heading').first().waitFor();
      return window;
    },
  };
}

/** What an item of the account's menu opens. */
function behindAccountMenu(name: string, label: TextKey, shows: string): Stop {
  return {
    name,
    async reach({ window, t }) {
      await accountOf(window).click();
      await window.getByRole('menuitem', { name: t(label) }).click();
      // `shows` is a CSS selector and may fit several elements, as the one for the settings can;
      // `first` keeps Playwright from refusing them.
      await window.locator(shows).first().waitFor();
      return window;
    },
    leave: pressEscape,
  };
}

/**
 * Has to stand above `MAIN_WINDOW`. `behindAccountMenu` is written higher up but reads this while
 * that list is being built.
 */
const pressEscape = ({ window }: Visit) => window.keyboard.press('Escape');

export const MAIN_WINDOW: Stop[] = [
  behindRow('main-chat', 'sidebar.main-chat'),
  behindRow('sessions', 'tabs.sessions'),
  behindRow('todos', 'tabs.todos'),
  behindRow('files', 'tabs.files'),
  behindRow('dictation-history', 'tabs.dictation'),
  ...DICTATION_HISTORY,
  {
    name: 'account-menu',
    async reach({ window }) {
      await accountOf(window).click();
      await window.getByRole('menu').waitFor();
      return window;
    },
    leave: pressEscape,
  },
  behindAccountMenu('whats-new', 'account.whats-new', '[role=dialog]'),
  behindAccountMenu('report-problem', 'account.report-problem', '[role=dialog] textarea'),
  behindAccountMenu('sign-out', 'account.sign-out', '[role=alertdialog]'),
  behindAccountMenu('settings', 'account.settings', 'main :is(h1, h2)'),
];
