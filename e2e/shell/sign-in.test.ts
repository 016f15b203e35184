import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { EMAILED_CODE } from '../../standins/services/sign-in/emailed-code.ts';
import { test } from '../application.ts';
import {
  accountOf,
  askForCode,
  JONAS,
  MIKA,
  mainWindow,
  quit,
  signedInWindow,
  signIn,
  signOut,
  typeCode,
} from '../person.ts';

test('two wrong codes in a row are told each time, and the right one signs in', async ({ start }) => {
  const window = await mainWindow(await start());
  await askForCode(window, MIKA);
  for (const wrong of ['111111', '222222']) {
    await typeCode(window, wrong);
    await window.getByRole('alert').filter({ hasText: 'code' }).waitFor();
    await expect.poll(() => window.getByLabel('Digit 1').inputValue()).toBe('');
    await expect
      .poll(() => window.getByLabel('Digit 1').evaluate((box) => box === document.activeElement))
      .toBe(true);
    expect(await window.getByRole('alert').isVisible()).toBe(true);
  }
  await window.keyboard.type(EMAILED_CODE);
  await accountOf(window).waitFor();
});

test('a browser sign-in that was left can be begun again at once, also after a start without a network', async ({
  start,
  services,
}) => {
  services.unplug();
  const application = await start();
  const window = await mainWindow(application);
  const withGoogle = window.getByRole('button', { name: 'Continue with Google' });
  await window.getByLabel('Email').waitFor();
  // Their places are held until it is known that nobody can be asked.
  await window.getByText('or', { exact: true }).waitFor({ state: 'detached' });
  services.plugIn();
  await withGoogle.click();
  const abandoned = await application.page(/\/continue\//);
  await window.getByRole('button', { name: 'Cancel' }).click();
  await abandoned.close();

  await withGoogle.click();
  const browser = await application.page(/\/continue\//);
  await browser.getByRole('button', { name: /Mika/ }).click();
  await accountOf(window).waitFor();
});

test('who signs out leaves nothing for the next account, also when they quit before it is done', async ({
  start,
  services,
}) => {
  const application = await start();
  const window = await signedInWindow(application);
  await signOut(window);
  await signIn(window, JONAS);
  await accountOf(window, 'Jonas Weber').waitFor();
  expect(await window.content()).not.toMatch(/mika|aoyama/i);

  // A sign-out waits for what is on its way.
  const write = services.hold('POST /sessions/inbox-items');
  window.evaluate(() => globalThis.window.noriva.library.createTodo('Water the plants')).catch(() => {});
  await write.arrived;
  await signOut(window, 'Jonas Weber');
  await quit(application);
  await (await mainWindow(await start())).getByLabel('Email').waitFor();
});

test('a start without a network is still signed in, until the provider refuses the token, and no words are lost', async ({
  start,
  services,
}) => {
  const first = await start();
  const messageBox = (window: Page) => window.getByRole('main').locator('form').getByRole('textbox');
  await messageBox(await signedInWindow(first)).pressSequentially('Half a letter');
  await quit(first);

  services.unplug();
  const offline = await start();
  await accountOf(await mainWindow(offline)).waitFor();
  await quit(offline);

  services.plugIn();
  for (const client of services.signIn.clients) client.sessions = [];
  const refused = await mainWindow(await start());
  await refused.getByRole('heading', { name: 'Sign in to Noriva' }).waitFor();
  expect(await refused.getByRole('alert').innerText()).toContain('Your sign-in ended');
  await signIn(refused);
  await accountOf(refused).waitFor();
  await expect.poll(() => messageBox(refused).innerText()).toContain('Half a letter');
});

test('neither the log nor the disk tells a token, a code or a key', async ({ start, services, home }) => {
  const application = await start();
  await signedInWindow(application);
  const tokens = services.signIn.clients.flatMap((client) => client.tokens.map(({ text }) => text));
  const secrets = [EMAILED_CODE, 'Bearer ey', ...tokens];
  await quit(application);

  const kept = readdirSync(home, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && !entry.parentPath.includes('browser'))
    .map((entry) => readFileSync(join(entry.parentPath, entry.name), 'latin1'));
  expect(kept.length).toBeGreaterThan(1);
  for (const text of [application.log(), ...kept]) {
    expect(secrets.filter((secret) => text.includes(secret))).toEqual([]);
  }
});

test('a second start hands over to the first', async ({ start }) => {
  const application = await start();
  await mainWindow(application);
  await application.startAgain();
  await expect.poll(() => application.control('windows')).toMatchObject([{ visible: true, focused: true }]);
});

test('an environment that does not exist ends the start with its message', async ({ start }) => {
  await expect(start({ environment: { NORIVA_ENV: 'stagging' } })).rejects.toThrow(
    'Unknown NORIVA_ENV "stagging". Use dev, staging or prod.',
  );
});
