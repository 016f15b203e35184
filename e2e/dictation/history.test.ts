/** What was dictated, as its screen shows it: also what failed, until it is tried again. */
import { expect } from 'vitest';
import { test } from '../application.ts';
import { accountOf, signedInWindow } from '../person.ts';

test('a failed dictation is tried again, copied, told as it was said, and deleted', async ({
  start,
  services,
}) => {
  const application = await start({ platform: 'win32' });
  const { control } = application;
  const window = await signedInWindow(application);
  const rows = window.getByRole('grid', { name: 'Dictation' }).getByRole('row');
  const detail = window.getByRole('region', { name: /^Today/ });

  await window.getByRole('navigation').getByRole('button', { name: 'Dictation' }).click();
  await window.getByText('No dictations yet').waitFor();
  await window.getByText('Hold to dictate').waitFor();

  async function dictate(words: string) {
    await Promise.all([control('say', words), control('holdDictationKey')]);
    await control('releaseDictationKey');
  }
  await dictate('The first one.');
  await rows.getByText('The first one.').waitFor();

  services.dictationRelay.trouble({ at: 'commit', does: 'cut' });
  services.disturb('POST /agents/dictation', { status: 500 }, 9);
  await dictate('Please um send the quay plans.');
  await rows.getByText('Couldn’t transcribe').waitFor();
  services.calm();
  await rows.first().getByRole('button', { name: 'Retry' }).click();
  await expect.poll(() => control('clipboardText')).toBe('Please send the quay plans.');

  await rows.first().click();
  await detail.getByText('Before AI clean-up').waitFor();
  expect(await detail.getByRole('deletion').allInnerTexts()).toEqual(['um ']);
  await detail.getByRole('button', { name: 'Copy original' }).click();
  await window.keyboard.press('Control+k');
  const pasted = async () => {
    await window.keyboard.press('Control+a');
    await window.keyboard.press('Control+v');
    return window.getByRole('combobox').inputValue();
  };
  await expect.poll(pasted).toBe('Please um send the quay plans.');
  await window.keyboard.press('Escape');

  await rows.first().press('ArrowDown');
  await detail.getByText('The first one.').waitFor();
  await rows.last().click({ button: 'right' });
  await window.getByRole('menuitem', { name: 'Delete Dictation…' }).click();
  await window.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
  await window.getByText('Select a dictation').waitFor();
  await expect.poll(() => rows.count()).toBe(1);

  // Keeping them for a shorter time, or none at all, deletes some that are there: that is asked first.
  await accountOf(window).click();
  await window.getByRole('menuitem', { name: 'Settings' }).click();
  await window.getByRole('navigation').getByRole('button', { name: 'Dictation', exact: true }).click();
  const keep = async (time: string, question: string, answer: string) => {
    await window.getByRole('button', { name: /^Keep text/ }).click();
    await window.getByRole('menuitemradio', { name: time }).click();
    const sheet = window.getByRole('alertdialog', { name: question });
    await sheet.getByRole('button', { name: answer }).click();
  };
  const kept = () =>
    window.evaluate(async () => (await globalThis.window.noriva.dictation.history.list()).rows.length);
  await window.clock.setFixedTime(Date.now() + 40 * 86_400_000);
  await keep('30 days', 'Delete dictations older than 30 days?', 'Cancel');
  expect(await kept()).toBe(1);
  await keep('Don’t keep', 'Delete all dictations?', 'Delete All');
  await expect.poll(kept).toBe(0);
});
