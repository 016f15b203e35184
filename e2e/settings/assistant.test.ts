/** What the product AI may use, what it remembers, and whom the user knows: changed, refused, and still so after a restart. */
import { randomUUID } from 'node:crypto';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { test } from '../application.ts';
import { accountOf, mainWindow, quit, signedInWindow } from '../person.ts';
import { phoneOf } from '../phone.ts';

async function openPage(window: Page, name: string) {
  const pages = window.getByRole('navigation', { name: 'Settings pages' });
  if (!(await pages.isVisible())) {
    await accountOf(window).click();
    await window.getByRole('menuitem', { name: 'Settings' }).click();
  }
  await pages.getByRole('button', { name, exact: true }).click();
}

test('an app is connected and another disconnected, a memory corrected, and somebody renamed', async ({
  start,
  services,
}) => {
  const account = services.accountOf('user_mika');
  const first = await start({ platform: 'darwin' });
  const window = await signedInWindow(first);
  const main = window.getByRole('main');
  const button = (name: string | RegExp) => main.getByRole('button', { name, exact: true });
  const menu = (name: string) => window.getByRole('menuitem', { name }).click();

  // Another app, through the browser.
  await openPage(window, 'Noriva AI');
  await button('Browse apps').click();
  await main.getByRole('searchbox', { name: 'Search apps' }).fill('slack');
  await main.getByRole('heading', { name: '1 Matches' }).waitFor();
  await main.getByRole('region', { name: 'Matches' }).getByRole('button', { name: 'Slack' }).click();
  await window.getByRole('dialog', { name: 'Slack' }).getByRole('button', { name: 'Connect' }).click();
  await main.getByText('Connecting').waitFor();
  const browser = await first.page(/connect\.noriva\.example/);
  await browser.getByRole('button', { name: 'Allow' }).click();
  await main.getByText('Connected').waitFor();
  await button('Noriva AI').click();

  // One that the back end doesn't let go at first.
  const disconnect = async () => {
    await button('More for Notion Halyard wiki').click();
    await menu('Disconnect…');
    await window.getByRole('alertdialog').getByRole('button', { name: 'Disconnect' }).click();
  };
  services.disturb('POST /agents/connectors/{slug}/disconnect', { status: 400 });
  await disconnect();
  await main.getByRole('alert').getByText('Unable to disconnect').waitFor();
  await disconnect();
  await expect.poll(() => account.connections.notion).toEqual([]);

  // The product AI writes into the memory while the user does.
  await button(/^What Noriva remembers/).click();
  await button('More for passage 1').click();
  await window.getByRole('menuitem', { name: 'Edit' }).click();
  await main.getByLabel('Passage line 4').fill('Elin eats\nno meat');
  const written = services.accountOf('user_mika').memory;
  written.versionId = randomUUID();
  written.about = [{ content: 'Sails on Sundays' }, ...written.about];
  await button('Save').click();
  await main.getByRole('alert').getByText('Memory changed while you were editing.').waitFor();
  await main.getByText('Sails on Sundays').waitFor();
  await button('Save again').click();
  await main.getByRole('listitem').getByText('Elin eats no meat').waitFor();
  const [sails, about] = services.accountOf('user_mika').memory.about;
  expect(sails?.content).toBe('Sails on Sundays');
  expect(about?.content).toMatch(/- Elin eats no meat <!-- noriva:key \S+ -->$/);

  // What was typed outlasts a refusal.
  await openPage(window, 'People');
  await main.getByRole('searchbox').fill('sato');
  await button(/^Sato Ken/).click();
  await button(/^Edit name/).click();
  await window.keyboard.insertText('Ken Sato');
  await window.keyboard.press('Enter');
  await main.getByRole('heading', { name: 'Ken Sato' }).waitFor();
  // A field in which nothing is typed puts nothing back over what the phone says meanwhile.
  await button(/^Edit organization/).click();
  const ken = () => account.persons.find(({ displayName }) => displayName === 'Ken Sato');
  // The page shows the new name before the account has it.
  await expect.poll(ken).toBeDefined();
  const metadata = { organization: 'Halyard', relationship: 'Skipper' };
  await phoneOf(services).patchPerson(ken()?.id ?? '', { metadata });
  await button('Edit relationship: Skipper').waitFor();
  await window.keyboard.press('Enter');
  await button('Edit organization: Halyard').waitFor();
  const notes = main.getByRole('textbox', { name: 'Notes' });
  services.disturb('PATCH /users/persons/{personId}', { status: 400 });
  await notes.fill('Answers before breakfast');
  await notes.blur();
  await main.getByRole('alert').getByText('Couldn’t save that.').waitFor();
  expect(await notes.inputValue()).toBe('Answers before breakfast');
  await notes.focus();
  await notes.blur();
  await expect.poll(() => ken()?.notes).toBe('Answers before breakfast');

  // Whoever goes on while somebody is being deleted isn't taken back.
  await openPage(window, 'People');
  await main.getByRole('searchbox').fill('ingrid');
  await button(/^Ingrid Solheim/).click();
  await button('Delete Person…').click();
  const deletion = services.hold('DELETE /users/persons/{personId}');
  await window.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
  await deletion.arrived;
  await openPage(window, 'Noriva AI');
  deletion.release();
  await expect.poll(() => account.persons.some(({ displayName }) => /^Ingrid/.test(displayName))).toBe(false);
  await button(/^What Noriva remembers/).click();
  await main.getByText('Elin eats no meat').waitFor();

  await quit(first);
  const again = await mainWindow(await start({ platform: 'darwin' }));
  await accountOf(again).waitFor();
  await openPage(again, 'People');
  // Whoever is connected moves up once that is known.
  await again.getByRole('region', { name: 'On Noriva' }).waitFor();
  await again.getByRole('button', { name: /^Ken Sato/ }).click();
  await again.getByText('Answers before breakfast').waitFor();
  await openPage(again, 'Noriva AI');
  await again.getByRole('button', { name: /^More for Slack/ }).waitFor();
  expect(await again.getByRole('button', { name: /^More for Notion/ }).count()).toBe(0);
  await again.getByRole('button', { name: /^What Noriva remembers/ }).click();
  await again.getByText('Elin eats no meat').waitFor();
});
