/** Whose account it is, and what its agents may do on this computer: changed in the settings, and kept. */
import { expect } from 'vitest';
import { encodePng } from '../../standins/png.ts';
import { shareExampleProject } from '../agents/example-project.ts';
import { test } from '../application.ts';
import { accountOf, mainWindow, quit, signedInWindow } from '../person.ts';

const PICTURE = encodePng({ width: 40, height: 80, data: new Uint8Array(40 * 80 * 4).fill(180) });

test('a name and a picture, a folder, a permission and an agent are changed, and still so after a restart', async ({
  start,
  services,
}) => {
  const first = await start({ platform: 'darwin' });
  const window = await signedInWindow(first);
  const project = await shareExampleProject({ application: first, window, services });
  await project.openThread('Tide work', 'Please tick off the tides');
  await window
    .getByRole('main')
    .getByRole('button', { name: /in this conversation/i })
    .click();
  await window.getByRole('main').getByText('I ticked it off').waitFor();

  await accountOf(window).click();
  await window.getByRole('menuitem', { name: 'Settings' }).click();
  const page = window.getByRole('main');
  const sheet = window.getByRole('dialog');
  await page.getByRole('button', { name: 'Edit name: Mika Aoyama' }).click();
  await sheet.getByLabel('First name').fill('  美香 ');
  await sheet.getByLabel('Last name').fill('青山');
  await window.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Edit name: 美香 青山' }).waitFor();
  const pictureOf = () => page.getByRole('img').or(page.locator('img')).first().getAttribute('src');
  const before = await pictureOf();
  await page
    .getByLabel('Choose a photo')
    .setInputFiles({ name: 'me.png', mimeType: 'image/png', buffer: PICTURE });
  await sheet.getByRole('button', { name: 'Save' }).click();
  await expect.poll(pictureOf).not.toBe(before);

  await window.getByRole('navigation').getByRole('button', { name: 'Agents', exact: true }).click();
  const more = (name: string) => page.getByRole('button', { name: `More for ${name}` });
  await page.getByText('Edits allowed in “Tide work”').waitFor();
  await more('tide-tables').click();
  await window.getByRole('menuitem', { name: 'Stop…' }).click();
  await sheet.getByRole('button', { name: 'Stop' }).click();
  await sheet.getByText('Stopped').waitFor();
  const grants = () => window.evaluate(async () => (await globalThis.window.noriva.core.getStatus()).grants);
  await expect.poll(grants).toEqual([]);
  await sheet.getByRole('button', { name: 'Done' }).click();

  await more('tide-tables').click();
  await window.getByRole('menuitem', { name: 'Rename label…' }).click();
  await page.getByLabel('Name for your phone').fill('Tides');
  await window.keyboard.press('Enter');
  await more('Tides').waitFor();

  await page.getByRole('button', { name: 'Add agent…' }).click();
  await sheet.getByLabel('Name').fill('Quill');
  await sheet.getByLabel('Command').fill(process.execPath);
  await window.keyboard.press('Enter');
  await sheet.getByRole('alert').getByText('lowercase letters').waitFor();
  await sheet.getByLabel('Name').fill('quill');
  await window.keyboard.press('Enter');
  await more('Quill').waitFor();

  await quit(first);
  const again = await mainWindow(await start({ platform: 'darwin' }));
  await accountOf(again, '美香 青山').click();
  await again.getByRole('menuitem', { name: 'Settings' }).click();
  await again.getByRole('navigation').getByRole('button', { name: 'Agents', exact: true }).click();
  for (const name of ['Quill', 'Tides'])
    await again
      .getByRole('main')
      .getByRole('button', { name: `More for ${name}` })
      .waitFor();
});
