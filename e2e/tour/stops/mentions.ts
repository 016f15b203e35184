/*
 * Fills the field of an agent's conversation with mentions, a reply and commands. `emptyField`
 * opens the conversation and clears the field, so each stop starts afresh whatever the last one
 * typed. Lists are opened by real key presses and closed with Escape on leaving. The draft stop
 * leaves differently, because its reply would outlast the clearing of the text.
 */
import type { Locator } from 'playwright-core';
import type { Stop, Visit } from '../stop.ts';

const THREAD = 'Export bookings as CSV';

/** The field of an agent's conversation, empty and with the caret in it. */
async function emptyField({ window, t }: Visit): Promise<Locator> {
  // The title may stand in the sidebar more than once, and the first is taken.
  await window.getByRole('navigation').getByText(THREAD).first().click();
  const field = window.getByRole('textbox', { name: t('agent.message-label', { agent: 'Claude' }) });
  await field.click();
  await field.press('ControlOrMeta+a');
  await field.press('Backspace');
  return field;
}

const pressEscape = ({ window }: Visit) => window.keyboard.press('Escape');

export const MENTIONS: Stop[] = [
  {
    name: 'mentions-list',
    async reach(visit) {
      // Typed key by key, as a person would, so that the list opens in answer to the character.
      await (await emptyField(visit)).pressSequentially('@');
      await visit.window.getByRole('option', { name: /Winter prices/ }).waitFor();
      return visit.window;
    },
    leave: pressEscape,
  },
  {
    name: 'mentions-draft',
    async reach(visit) {
      const { window, t } = visit;
      const field = await emptyField(visit);
      // The last such button belongs to the lowest message that offers a reply. Enter pressed on
      // it works without the pointer having to reach it, and the typing below moves the focus back
      // to the field.
      await window
        .getByRole('main')
        .getByRole('button', { name: t('proposals.reply.button'), exact: true })
        .last()
        .press('Enter');
      // Typing narrows the list to the file. Clicking the option turns the typed piece into a
      // mention, and the next words follow it.
      await field.pressSequentially('@winter');
      await window.getByRole('option', { name: /Winter prices/ }).click();
      await field.pressSequentially('use the same columns for ');
      // The second mention comes by way of the menu and its search, not by typing an `@`.
      await window.getByRole('button', { name: t('chat.plus-label') }).click();
      await window.getByRole('combobox').fill('winter proposal');
      await window
        .getByRole('dialog')
        .getByRole('option', { name: /Write the winter proposal/ })
        .first()
        .click();
      // The mention must be in the field before the menu is closed, or Escape might come ahead of
      // it.
      await field.getByRole('group', { name: /Write the winter proposal/ }).waitFor();
      await pressEscape(visit);
      // Waits until the dialog has left the page, so that it does not cover the finished draft.
      await window.getByRole('dialog').waitFor({ state: 'detached' });
      return window;
    },
    // Clearing the text would not end the reply, so it is cancelled here. The text itself is left
    // to the next `emptyField`.
    leave: ({ window, t }) => window.getByRole('button', { name: t('proposals.reply.cancel') }).click(),
  },
  {
    name: 'mentions-commands',
    async reach(visit) {
      await (await emptyField(visit)).pressSequentially('/');
      await visit.window.getByRole('option', { name: /\/compact/ }).waitFor();
      return visit.window;
    },
    leave: pressEscape,
  },
  {
    name: 'mentions-tools',
    async reach(visit) {
      const field = await emptyField(visit);
      await field.pressSequentially('/mcp');
      // Clicking the command opens a list of switches instead of sending a message, and the wait
      // is for the one named `playwright`.
      await visit.window.getByRole('option', { name: /\/mcp/ }).click();
      await visit.window.getByRole('switch', { name: 'playwright' }).waitFor();
      return visit.window;
    },
    leave: pressEscape,
  },
];
