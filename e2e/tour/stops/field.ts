/*
 * Takes the chat's field through three states: the plus menu with an option clicked, the same menu
 * with a search typed, and a long draft with a dropped file. Each stop empties the field first, so
 * text left by the one before does not show. The two menu stops close with Escape on leaving,
 * while the draft stays where it is.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Locator } from 'playwright-core';
import { dragOnto } from '../../composer/writing.ts';
import type { Stop, Visit } from '../stop.ts';

/** The field of the chat that a window opens with, empty and with the caret in it. */
async function emptyField({ window, t }: Visit): Promise<Locator> {
  const field = window.getByRole('textbox', { name: t('chat.message-noriva') });
  // Pressing a key through the locator focuses the field first, which is what brings the caret
  // there. In an empty field both presses change nothing.
  await field.press('ControlOrMeta+a');
  await field.press('Backspace');
  return field;
}

async function openPlusMenu({ window, t }: Visit): Promise<Locator> {
  await window.getByRole('button', { name: t('chat.plus-label') }).click();
  const menu = window.getByRole('dialog', { name: t('chat.plus-label') });
  // Being in the dialog is enough, visible or not. The callers pick options by position, so the
  // entries must be there before they count.
  await menu.getByText(t('tabs.files'), { exact: true }).waitFor({ state: 'attached' });
  return menu;
}

/** One is taken, and the other is refused. */
async function dropFileAndFolder(field: Locator, { t }: Visit) {
  // A new directory for each call, so the two plain names cannot clash with older ones. The
  // `finally` removes it even when the refusal does not show in time.
  const desk = mkdtempSync(join(tmpdir(), 'noriva-desk-'));
  const [file, folder] = [join(desk, 'Waiting list.csv'), join(desk, 'Harbour photos')];
  try {
    writeFileSync(file, 'Ingrid, 14');
    mkdirSync(folder);
    await (await dragOnto(field, { files: [file, folder] })).drop();
    await field
      .page()
      .getByText(t('files.attach.refused.folder', { name: 'Harbour photos' }))
      .waitFor();
  } finally {
    rmSync(desk, { recursive: true });
  }
}

const pressEscape = ({ window }: Visit) => window.keyboard.press('Escape');

export const FIELD: Stop[] = [
  {
    name: 'field-plus-menu',
    async reach(visit) {
      await emptyField(visit);
      const menu = await openPlusMenu(visit);
      await menu.getByRole('option').nth(3).click();
      return visit.window;
    },
    leave: pressEscape,
  },
  {
    name: 'field-plus-search',
    async reach(visit) {
      await emptyField(visit);
      const menu = await openPlusMenu(visit);
      await menu.getByRole('combobox').fill('winter');
      await menu.locator('b').first().waitFor();
      return visit.window;
    },
    leave: pressEscape,
  },
  {
    name: 'field-draft',
    async reach(visit) {
      const { keyboard } = visit.window;
      const field = await emptyField(visit);
      await keyboard.insertText('Before **Friday**, go through ');
      // The fourth option, counted from zero, lands between the two pieces of text. Escape has to
      // follow before more is typed, because `insertText` goes to whatever has the focus.
      await (await openPlusMenu(visit)).getByRole('option').nth(3).click();
      await keyboard.press('Escape');
      // Inserted as one input without key presses, so the line breaks do not act as Enter.
      await keyboard.insertText(' and tell me:\n- what `prices.csv` lacks\n- who is **still waiting**');
      await dropFileAndFolder(field, visit);
      return visit.window;
    },
  },
];
