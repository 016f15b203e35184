import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { listOf, recordOf } from '../../main/base/values/stored-values.ts';
import { shareExampleProject } from '../agents/example-project.ts';
import { test } from '../application.ts';
import { dragOnto } from '../composer/writing.ts';
import { accountOf, JONAS, MIKA, mainWindow, signedInWindow, signIn, signOut } from '../person.ts';

/** Selects the to-do in the list, and answers its detail beside. */
async function openTodo(window: Page, title: string) {
  await window.getByRole('navigation').getByRole('button', { name: 'To Do' }).first().click();
  await window.getByRole('row').filter({ hasText: title }).click();
  const detail = window.getByRole('region', { name: title, exact: true });
  await detail.getByRole('textbox', { name: 'Note' }).waitFor();
  return detail;
}

test('a to-do is filled in where it stands, and handed to an agent without the file that was removed', async ({
  start,
  services,
  home,
}) => {
  const stored = () =>
    services.accountOf('user_mika').todos.find(({ title }) => title === 'Dentist')?.payload;
  const attached = () =>
    listOf(stored()?.attachments)
      .map((file) => recordOf(file).name)
      .sort();
  const files = ['notes.txt', 'prices.csv'].map((name) => join(home, name));
  for (const file of files) writeFileSync(file, 'Ferry, 120');

  const application = await start();
  const window = await signedInWindow(application);
  await shareExampleProject({ application, window, services });
  // More than a title may have is cut, and never refused.
  const exercises = await openTodo(window, 'Shoulder exercises');
  await exercises.getByRole('textbox', { name: 'Title' }).fill('Up and down. '.repeat(50));
  await window.keyboard.press('Enter');
  const lengths = () => services.accountOf('user_mika').todos.map(({ title }) => title.length);
  await expect.poll(lengths).toContain(500);
  const detail = await openTodo(window, 'Dentist');
  const button = (name: string) => detail.getByRole('button', { name, exact: true });

  // A key that leads elsewhere takes nothing away of what was typed.
  await detail.getByRole('textbox', { name: 'Note' }).fill('Second floor');
  await window.keyboard.press('Meta+BracketLeft');
  await expect.poll(() => stored()?.note).toBe('Second floor');
  await openTodo(window, 'Dentist');
  await button('Who does it: Me').click();
  await button('Someone else…').click();
  await window.keyboard.type('Captain Ito');
  await window.keyboard.press('Enter');
  await button('Who does it: Captain Ito').waitFor();
  await detail.getByRole('dialog').waitFor({ state: 'detached' });

  const drag = await dragOnto(detail, { files });
  await detail.getByText('Up to 10 files, 20 MB each').waitFor();
  await drag.drop();
  await expect.poll(attached).toEqual(['notes.txt', 'prices.csv']);

  await button('Remove notes.txt').click();
  await button('Undo').click();
  await button('Open notes.txt').waitFor();
  await button('Remove prices.csv').click();
  await button('Open prices.csv').waitFor({ state: 'detached' });
  expect(attached()).toEqual(['notes.txt', 'prices.csv']);

  // It goes at once, since the agent is not to find it.
  await button('Choose who does it').click();
  await window.getByRole('menuitem', { name: 'Claude Code' }).click();
  const thread = window.getByText('I’m a stand-in');
  await thread.waitFor();
  expect(attached()).toEqual(['notes.txt']);

  await window.getByRole('row').filter({ hasText: 'View result' }).waitFor();
  await window.getByRole('button', { name: 'From To Do' }).click();
  await detail.getByRole('button', { name: /^Claude · Finished/ }).click();
  await thread.waitFor();
});

test('a task that is shared with a contact waits at the other account’s bell', async ({
  start,
  services,
}) => {
  const application = await start();
  const window = await mainWindow(application);
  const dialog = window.getByRole('dialog');
  async function become(email: string, name: string) {
    await signIn(window, email);
    await accountOf(window, name).waitFor();
  }

  // Jonas can get tasks as soon as he has been here.
  await become(JONAS, 'Jonas Weber');
  await signOut(window, 'Jonas Weber');
  const mika = services.accountOf('user_mika');
  mika.persons = mika.persons.map((person) =>
    person.displayName === 'Priya Nair' ? { ...person, linkedUserId: 'user_jonas' } : person,
  );
  mika.contacts = [...mika.contacts, { contactUserId: 'user_jonas', firstName: 'Jonas', status: 'accepted' }];

  await become(MIKA, 'Mika Aoyama');
  const detail = await openTodo(window, 'Write the release notes for 2.4');
  await detail.getByRole('button', { name: 'Share', exact: true }).click();
  await window.getByRole('menu').getByText('Share With…').click();
  const share = dialog.getByRole('button', { name: 'Share task' });
  expect(await share.isDisabled()).toBe(true);

  // Who has no account here any more can't get it, and whoever could still be asked.
  await dialog.getByRole('button', { name: 'Share with Elin Berg' }).click();
  await share.click();
  await dialog.getByText("Elin Berg can't receive shared tasks yet.").waitFor();
  await dialog.getByRole('button', { name: 'Share with Priya Nair' }).click();
  await dialog.getByRole('textbox', { name: 'Message' }).fill('Could you read them once?');
  // Nobody knows whether the first try arrived.
  services.disturb('POST /sessions/context-packets', { status: 400 });
  await share.click();
  await dialog.getByText('Couldn’t share the task.').waitFor();
  await share.click();
  await dialog.getByText('Shared with Priya Nair.').waitFor();
  await dialog.getByRole('button', { name: 'Done' }).click();
  await signOut(window);

  await become(JONAS, 'Jonas Weber');
  await window.getByRole('navigation').getByRole('button', { name: 'Sessions' }).first().click();
  await window.getByRole('button', { name: 'Notifications, something new' }).click();
  await dialog.getByText('Could you read them once?').waitFor();
  await dialog.getByRole('button', { name: /^Accept task from/ }).click();
  await dialog.waitFor({ state: 'detached' });
  await window.getByRole('navigation').getByRole('button', { name: 'To Do' }).first().click();
  await window.getByRole('row').filter({ hasText: 'Write the release notes for 2.4' }).waitFor();
});
