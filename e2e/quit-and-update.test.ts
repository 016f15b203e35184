import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { type RunningApplication, startApplication } from '../standins/desktop/driver.ts';
import { type Services, startServices } from '../standins/services/services.ts';
import { buildInstalledCopy } from './installed-copy/build.ts';

const CLAUDE = 'Claude is working on Rework the billing page';
/** Beside the packages that the copy uses. */
const CACHE = fileURLToPath(new URL('../node_modules/.cache', import.meta.url));

let core: string;
let services: Services;
let home: string;
let running: RunningApplication;

beforeAll(async () => {
  mkdirSync(CACHE, { recursive: true });
  core = await buildInstalledCopy(mkdtempSync(join(CACHE, 'installed-copy-')));
});
afterAll(() => rmSync(dirname(core), { recursive: true, force: true }));

beforeEach(async () => {
  services = await startServices();
  services.signIn.clients.push({ tokens: [], sessions: [{ id: 'session', personId: 'user_mika' }] });
  home = mkdtempSync(join(tmpdir(), 'noriva-home-'));
});
afterEach(async () => {
  await running.stop();
  await services.stop();
  rmSync(home, { recursive: true, force: true, maxRetries: 5 });
});

async function start(platform: 'darwin' | 'win32'): Promise<RunningApplication> {
  const program = { darwin: 'Noriva.app/Contents/MacOS/Noriva', win32: 'Noriva/Noriva.exe' }[platform];
  mkdirSync(dirname(join(home, program)), { recursive: true });
  running = await startApplication({
    core,
    home,
    platform,
    services: services.origin,
    environment: {
      NORIVA_PROGRAM: join(home, program),
      SystemRoot: installRegistry(join(home, 'Noriva')),
    },
  });
  return running;
}

/** The registry tool of a system on which the installer has put the application into this folder. */
function installRegistry(folder: string): string {
  const system = join(home, 'System32');
  mkdirSync(system);
  const script = `#!/bin/sh\nprintf '"InstallLocation"="%s"\\n' '${folder}' | iconv -t UTF-16LE > "$3"\n`;
  writeFileSync(join(system, 'reg.exe'), script, { mode: 0o755 });
  return home;
}

const isBusy = () => existsSync(join(home, 'work'));
const giveWork = () => writeFileSync(join(home, 'work'), CLAUDE);

test('a quit asks before it stops work, and the work may go on without windows', async () => {
  const { desktop, control, exited } = await start('darwin');
  giveWork();
  const dialog = desktop.getByRole('dialog', { name: 'Noriva is still working' });

  await control('quit');
  await control('quit');
  await dialog.getByText(CLAUDE).waitFor();
  await dialog.getByRole('button', { name: 'Keep Running in Background' }).click();
  await expect.poll(async () => (await control('windows')).filter(({ visible }) => visible)).toEqual([]);
  expect(isBusy()).toBe(true);

  // What is used from now on is still measured, and told when the computer goes to sleep.
  await control('suspend');
  services.analytics.length = 0;
  await control('resume');
  await desktop.getByRole('menuitem', { name: 'Check for Updates…' }).click();
  const measured = async () => {
    await control('suspend');
    await control('resume');
    return services.analytics.map(({ event }) => event);
  };
  await expect.poll(measured, { interval: 2500, timeout: 15_000 }).toContain('app.active_usage');

  await control('quit');
  await dialog.getByRole('button', { name: 'Stop and Quit' }).click();
  expect(await exited).toBe(0);
  expect(isBusy()).toBe(false);
});

test.each(['darwin', 'win32'] as const)('a shutdown of %s asks nothing', async (platform) => {
  const { control, exited } = await start(platform);
  giveWork();
  await control('shutDown');
  expect(await exited).toBe(0);
  expect(isBusy()).toBe(false);
});

test('a Mac finds an update, waits until nothing is interrupted, and opens again with it', async () => {
  services.publishUpdate('1.1.0');
  services.disturb('GET /{channel}', { status: 500 });
  const { desktop, page, exited } = await start('darwin');
  await desktop.getByRole('menuitem', { name: 'Check for Updates…' }).click();
  const window = await page(/^data:.*noriva-update/s);
  await window.getByText('The update feed answered 500.').waitFor();
  giveWork();
  await window.getByRole('button', { name: 'Try Again' }).click();
  await window.getByText(`${CLAUDE}. Noriva will restart as soon as that's done.`).waitFor();
  rmSync(join(home, 'work'));
  await window.getByRole('button', { name: 'Restart When Done' }).click();
  expect(await exited).toBe(0);
  expect(existsSync(join(home, 'opens-again'))).toBe(true);
});

test('Windows offers an update, asks before it stops work for it, and opens again with it', async () => {
  services.publishUpdate('1.1.0');
  const { desktop, exited } = await start('win32');
  await desktop.getByRole('menuitem', { name: 'Check for Updates…' }).click();
  giveWork();
  const update = desktop.getByRole('menuitem', { name: 'Update and restart' });
  const dialog = desktop.getByRole('dialog', { name: 'Update and restart Noriva?' });
  await update.click();
  await dialog.getByRole('button', { name: 'Cancel' }).click();
  expect(isBusy()).toBe(true);
  await update.click();
  await dialog.getByRole('button', { name: 'Stop tasks and update' }).click();
  expect(await exited).toBe(0);
  expect(isBusy()).toBe(false);
  expect(existsSync(join(home, 'opens-again'))).toBe(true);
});

const MARKUP = '<b>2.0</b>';

test('a Mac shows what the feed says as text, whatever is in it', async () => {
  services.publishUpdate(MARKUP);
  const { desktop, page } = await start('darwin');
  await desktop.getByRole('menuitem', { name: 'Check for Updates…' }).click();
  const window = await page(/^data:.*noriva-update/s);
  await window.getByText(MARKUP).waitFor();
  expect(await window.locator('b').count()).toBe(0);
});

test('Windows shows what the feed says as text, whatever is in it', async () => {
  services.publishUpdate(MARKUP);
  const { desktop } = await start('win32');
  const check = desktop.getByRole('menuitem', { name: 'Check for Updates…' });
  await check.click();
  await check.getByText(MARKUP).waitFor();
});
