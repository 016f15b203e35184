import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type RunningApplication, type StartOptions, startApplication } from '../standins/desktop/driver.ts';
import { type Services, startServices } from '../standins/services/services.ts';
import { accountOf, mainWindow, signIn } from './person.ts';

const MIKAS = 'noriva://open?link=mika-on-every-computer';
const ANOTHERS = 'noriva://open?link=somebody-elses-account';

let services: Services;
let home: string;
let running: RunningApplication[];

beforeEach(async () => {
  services = await startServices();
  home = mkdtempSync(join(tmpdir(), 'noriva-home-'));
  running = [];
});
afterEach(async () => {
  await Promise.all(running.map((application) => application.stop()));
  await services.stop();
  rmSync(home, { recursive: true, force: true, maxRetries: 5 });
});

async function start(options: StartOptions = {}): Promise<RunningApplication> {
  const application = await startApplication({ home, services: services.origin, ...options });
  running.push(application);
  return application;
}

const isSignedIn = async (application: RunningApplication) =>
  accountOf(await mainWindow(application)).waitFor();

async function startSignedIn(): Promise<RunningApplication> {
  const application = await start();
  await signIn(await mainWindow(application));
  await isSignedIn(application);
  return application;
}

const linksCompared = () =>
  services.received.flatMap(({ url }) => /open-links\/(.+)/.exec(url.pathname)?.[1] ?? []);

const question = ({ desktop }: RunningApplication) =>
  desktop.getByRole('dialog', { name: 'This link is from another Noriva account' });

test('a link to another account may start the application, and changes nothing by itself', async () => {
  const first = await startSignedIn();
  await first.control('quit');
  expect(await first.exited).toBe(0);

  const second = await start({ arguments: [ANOTHERS] });
  await question(second).getByText('This computer is signed in to mika@aoyama.example.').waitFor();
  await question(second).getByRole('button', { name: 'Keep this account' }).click();
  await isSignedIn(second);

  await second.startAgain(ANOTHERS);
  await question(second).getByRole('button', { name: 'Switch account' }).click();
  await (await mainWindow(second)).getByLabel('Email').waitFor();
});

test('a link to the own account brings the window back, and one while signed out waits', async () => {
  const application = await start();
  await application.control('openLink', MIKAS);
  await signIn(await mainWindow(application));
  await expect.poll(linksCompared).toEqual(['mika-on-every-computer']);

  const isVisible = async () => (await application.control('windows')).some(({ visible }) => visible);
  await (await mainWindow(application)).close();
  await expect.poll(isVisible).toBe(false);
  await application.control('openLink', MIKAS);
  await expect.poll(isVisible).toBe(true);
  await isSignedIn(application);
  expect(await question(application).count()).toBe(0);
});
