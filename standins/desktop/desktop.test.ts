import { copyFile, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { type RunningApplication, type StartOptions, startApplication } from './driver/driver.ts';
import { buildSmallCore } from './driver/small-core.ts';

declare const fixture: {
  colour: string;
  ask: (channel: string, ...args: unknown[]) => Promise<unknown>;
  onSignedIn: (listener: (email: string) => void) => void;
};

const FIXTURE = 'standins/desktop/fixture';
const HOUR_MS = 3_600_000;

let folder: string;
let core: string;
const started: RunningApplication[] = [];

beforeAll(async () => {
  ({ folder, core } = await buildSmallCore(`${FIXTURE}/core.ts`, `${FIXTURE}/bridge.ts`));
  await writeFile(
    join(folder, 'package.json'),
    '{ "name": "fixture", "version": "1.2.3", "type": "module" }',
  );
  for (const file of ['page.html', 'page.js', 'tray.png']) {
    await copyFile(join(FIXTURE, file), join(folder, file));
  }
});

afterEach(async () => {
  const stopped = started.splice(0);
  await Promise.all(stopped.map((application) => application.stop()));
  for (const { exited, log } of stopped) expect([0, null], log()).toContain(await exited);
});

afterAll(() => rm(folder, { recursive: true, force: true }));

async function start(options: StartOptions = {}): Promise<RunningApplication & { window: Page }> {
  const application = await startApplication({ core, ...options });
  started.push(application);
  const window = await application.page(/page\.html/);
  // Waits for the page's first picture: before that Chromium drops what is pressed in it.
  await window.locator('html').hover();
  return { ...application, window };
}

test('a person signs in through the bridge', async () => {
  const { window } = await start({ system: { languages: ['ja-JP'] } });
  await window.getByText('Welcome, ja-JP').waitFor();

  await window.getByLabel('E-mail').fill('nobody');
  await window.getByRole('button', { name: 'Sign in' }).click();
  await window.getByText("Error invoking remote method 'signIn': TypeError: That is no address.").waitFor();

  await window.getByLabel('E-mail').fill('anna@example.com');
  await window.getByRole('button', { name: 'Sign in' }).click();
  await window.getByText('Signed in as anna@example.com').waitFor();
  expect(await window.title()).toBe('anna@example.com');
});

test('values cross the bridge as structured clone has them', async () => {
  const { window } = await start();
  const answered = await window.evaluate(async () => {
    const bytes = new Uint8Array([0, 127, 255]);
    const echoed = await fixture.ask('echo', 'text', undefined, null, new Date(5), [Number.NaN], { bytes });
    const refused = await fixture.ask('echo', () => {}).catch((failure: Error) => failure.message);
    const sealed = await fixture.ask('seal', 'a secret');
    return { echoed, refused, unsealed: await fixture.ask('unseal', sealed), colour: fixture.colour };
  });
  expect(answered).toEqual({
    echoed: ['text', undefined, null, new Date(5), [Number.NaN], { bytes: new Uint8Array([0, 127, 255]) }],
    refused: 'An object could not be cloned.',
    unsealed: 'a secret',
    colour: 'green',
  });
});

test('an answer is there before the news that came after it', async () => {
  const { window } = await start();
  const heard = await window.evaluate(async () => {
    const order: string[] = [];
    fixture.onSignedIn((email) => order.push(email));
    const asked = fixture.ask('echo').then(() => order.push('answer'));
    await Promise.all([asked, fixture.ask('signIn', 'anna@example.com')]);
    return order;
  });
  expect(heard).toEqual(['answer', 'anna@example.com']);
});

test('the core and its pages go by one clock, which is set from outside', async () => {
  const { window, control } = await start();
  const readings = () => window.evaluate(async () => [Date.now(), new Date(), await fixture.ask('now')]);
  const hours = async () =>
    (await readings()).map((time) => Math.round((Number(time) - Date.now()) / HOUR_MS));
  await control('change', { clockAheadMs: 24 * HOUR_MS });
  await expect.poll(hours).toEqual([24, 24, 24]);
  await window.reload();
  await expect.poll(hours).toEqual([24, 24, 24]);
  await control('change', { clockAheadMs: -HOUR_MS });
  await expect.poll(hours).toEqual([-1, -1, -1]);
});

test('what Electron refuses fails here, too', async () => {
  const { window } = await start();
  expect(await window.evaluate(() => fixture.ask('mistakes'))).toEqual([
    'Error: Notification cannot be used before the app is ready',
    'TypeError: Illegal invocation: getName',
    'TypeError: Object has been destroyed',
    'Error: protocol.registerSchemesAsPrivileged should be called before app is ready',
    "Error: Must specify non-empty 'icon' option",
  ]);
  expect(await window.title()).toBe('Fixture');
});

test.each([
  ['darwin', 'MacIntel', /Macintosh/],
  ['win32', 'Win32', /Windows/],
] as const)('it plays %s', async (platform, name, agent) => {
  const { window } = await start({ platform });
  expect(await window.evaluate(() => navigator.platform)).toBe(name);
  expect(await window.evaluate(() => navigator.userAgent)).toMatch(agent);
});

test('a page reads the application’s own scheme and nothing else', async () => {
  const { window } = await start();
  const read = await window.evaluate(async () => {
    const text = (address: string) =>
      fetch(address).then(
        (answer) => answer.text(),
        () => 'refused',
      );
    const picture = new Image();
    picture.src = 'fixture-file://files/tray.png';
    await picture.decode();
    return {
      width: picture.naturalWidth,
      own: await text('fixture-file://files/page.js'),
      missing: await text('fixture-file://elsewhere/page.js'),
      outside: await text('https://example.com/'),
    };
  });
  expect(read).toEqual({
    width: 1,
    own: expect.stringContaining('querySelector'),
    missing: 'refused',
    outside: 'refused',
  });
});

test('a page learns where its files lie', async () => {
  const { window } = await start();
  const field = window.getByLabel('Attachment');
  await field.setInputFiles(core);
  await window.getByText(core).waitFor();
  await field.setInputFiles({
    name: 'made.txt',
    mimeType: 'text/plain',
    buffer: Buffer.from('made in the page'),
  });
  await window.getByText('no path').waitFor();
});

test('a page stays in its window, and what it opens goes to the browser', async () => {
  const { window, desktop } = await start();
  await window.evaluate(() => {
    open('http://127.0.0.1:9/help');
    location.href = 'https://example.com/away';
  });
  await Promise.all([desktop.waitForEvent('popup'), desktop.getByRole('link', { name: '/help' }).click()]);
  expect(window.url()).toMatch(/page\.html/);
});

test('a page apart is laid over a window', async () => {
  const application = await start();
  const { window, page } = application;
  expect(await window.evaluate(() => fixture.ask('preview'))).toBe('fixture-file://preview/page');

  const text = (await page(/preview/)).getByText('A preview');
  expect(await text.evaluate((own) => getComputedStyle(own).color)).toBe('rgb(255, 0, 0)');
  expect(await (await page(/preview/)).locator('body').innerText()).not.toContain('ran');
  const view = window.locator('#views-over-page img');
  await expect.poll(() => view.evaluate((own: HTMLImageElement) => own.naturalWidth)).toBe(300);
});

test('the desktop holds the tray item and notifications', async () => {
  const { window, desktop, control } = await start();
  const isVisible = async () => (await control('windows'))[0]?.visible;

  await desktop.getByRole('menuitemcheckbox', { name: 'Stay awake' }).click();
  await desktop.getByRole('menuitemcheckbox', { name: 'Stay awake', checked: true }).waitFor();

  await window.close();
  await expect.poll(isVisible).toBe(false);
  await desktop.getByRole('menuitem', { name: 'Post news' }).click();
  await desktop.getByRole('article', { name: 'News' }).getByRole('button', { name: 'Open' }).click();
  await expect.poll(isVisible).toBe(true);
});

test('a press on the desktop counts although its section is drawn anew while the button is down', async () => {
  const { desktop, control, log } = await start();
  // The tray comes last, and moves what stands below it.
  await desktop.getByRole('menuitem', { name: 'Post news' }).waitFor();
  await desktop.getByRole('button', { name: 'Sleep' }).hover();
  await desktop.mouse.down();
  await control('change', { locked: true });
  await desktop.getByRole('button', { name: 'Locked', pressed: true }).waitFor();
  await desktop.mouse.up();
  await expect.poll(log).toContain('suspended');
});

test('a context menu opens at the pointer, and answers with the choice or that there was none', async () => {
  const { window } = await start();
  async function choose(act: () => Promise<unknown>) {
    const chosen = window.evaluate(() => fixture.ask('choose'));
    await window.getByRole('menu').waitFor();
    await act();
    return chosen;
  }
  const press = (...keys: string[]) =>
    choose(async () => {
      for (const key of keys) await window.keyboard.press(key);
    });

  await window.mouse.move(70, 50);
  const clicked = await choose(async () => {
    expect(await window.getByRole('menu').boundingBox()).toMatchObject({ x: 70, y: 50 });
    await window.getByRole('menuitem', { name: 'Move to' }).hover();
    await window.getByRole('menuitem', { name: 'Archive' }).click();
  });
  expect(clicked).toBe('Archive');
  expect(await press('ArrowDown', 'ArrowDown', 'Enter')).toBe('Delete');
  expect(await press('ArrowUp', 'ArrowRight', 'Enter')).toBe('Archive');
  expect(await press('Escape')).toBe('nothing');
  expect(await choose(() => window.mouse.click(5, 5))).toBe('nothing');
  expect(await choose(() => window.evaluate(() => fixture.ask('openWindow')))).toBe('nothing');
});

test('a quit asks first, and then everything ends', async () => {
  const { window, desktop, exited } = await start({ platform: 'darwin' });
  const question = desktop.getByRole('dialog', { name: 'Something is running' });

  await window.keyboard.press('Meta+Q');
  await question.getByRole('button', { name: 'Keep running' }).click();
  await question.waitFor({ state: 'detached' });

  await desktop.getByRole('menuitem', { name: 'Quit Fixture' }).click();
  await question.getByRole('button', { name: 'Quit' }).click();
  expect(await exited).toBe(0);
});

test('a later start hands over its command line and ends', async () => {
  const { startAgain, log } = await start();
  await startAgain('fixture://open');
  await expect.poll(log).toContain('started again with fixture://open');
});

test('what a page stores and the system seals outlives the run', async () => {
  const home = await mkdtemp(join(folder, 'home-'));
  const first = await start({ home });
  const sealed = await first.window.evaluate(() => {
    localStorage.setItem('draft', 'Dear Anna');
    return fixture.ask('seal', 'a secret').then((bytes) => [...(bytes as Uint8Array)]);
  });
  await first.stop();

  const { window } = await start({ home });
  expect(await window.evaluate(() => localStorage.getItem('draft'))).toBe('Dear Anna');
  const unsealed = window.evaluate((bytes) => fixture.ask('unseal', new Uint8Array(bytes)), sealed);
  expect(await unsealed).toBe('a secret');
});

test('the computer around the application can be changed', async () => {
  const { window, control, log } = await start({ platform: 'darwin' });
  const isDark = () => window.evaluate(() => matchMedia('(prefers-color-scheme: dark)').matches);

  await control('change', { dark: true });
  await expect.poll(isDark).toBe(true);
  await window.evaluate(() => fixture.ask('theme', 'light'));
  await expect.poll(isDark).toBe(false);

  await control('suspend');
  await control('openLink', 'fixture://open');
  await expect.poll(log).toMatch(/suspended\nfollowed fixture:\/\/open/);
});

test('after a crash it starts again at once, on the same data', async () => {
  const home = await mkdtemp(join(folder, 'home-'));
  const crashed = await start({ home });
  await crashed.kill();
  const { window } = await start({ home });
  await window.getByText('Welcome').waitFor();
});
