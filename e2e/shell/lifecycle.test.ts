import { expect } from 'vitest';
import type { RunningApplication } from '../../standins/desktop/driver/driver.ts';
import type { Services } from '../../standins/services/services.ts';
import { test } from '../application.ts';
import { accountOf, isVisible, mainWindow, quit, signedInWindow, signIn } from '../person.ts';

const MIKAS = 'noriva://open?link=mika-on-every-computer';
const ANOTHERS = 'noriva://open?link=somebody-elses-account';

const isSignedIn = async (application: RunningApplication) =>
  accountOf(await mainWindow(application)).waitFor();

const linksCompared = (services: Services) =>
  services.received.flatMap(({ url }) => /open-links\/(.+)/.exec(url.pathname)?.[1] ?? []);

const question = ({ desktop }: RunningApplication) =>
  desktop.getByRole('dialog', { name: 'This link is from another Noriva account' });

test('a link to another account may start the application, and changes nothing by itself', async ({
  start,
}) => {
  const first = await start();
  await signedInWindow(first);
  await quit(first);

  const second = await start({ arguments: [ANOTHERS] });
  await question(second).getByText('This computer is signed in to mika@aoyama.example.').waitFor();
  await question(second).getByRole('button', { name: 'Keep this account' }).click();
  await isSignedIn(second);

  await second.startAgain(ANOTHERS);
  await question(second).getByRole('button', { name: 'Switch account' }).click();
  await (await mainWindow(second)).getByLabel('Email').waitFor();
});

test('a link to the own account brings the window back, and one while signed out waits', async ({
  start,
  services,
}) => {
  const application = await start();
  await application.control('openLink', MIKAS);
  await signIn(await mainWindow(application));
  await expect.poll(() => linksCompared(services)).toEqual(['mika-on-every-computer']);

  await (await mainWindow(application)).close();
  await expect.poll(() => isVisible(application)).toBe(false);
  await application.control('openLink', MIKAS);
  await expect.poll(() => isVisible(application)).toBe(true);
  await isSignedIn(application);
  expect(await question(application).count()).toBe(0);
});
