/** What `npm start` shows, on a screen: there every window is one of the browser's own, and real keys reach it. */
import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { expect, onTestFinished } from 'vitest';
import { mainWindows, test } from '../application.ts';
import { accountOf, signedInWindow } from '../person.ts';

async function startScreen(): Promise<string> {
  const screen = spawn('Xvfb', ['-displayfd', '1', '-screen', '0', '1440x900x24', '-nolisten', 'tcp']);
  onTestFinished(() => void screen.kill());
  const [number] = await once(screen.stdout, 'data');
  return `:${String(number).trim()}`;
}

test.runIf(process.platform === 'linux')(
  'a person signs in, finds the bar at the edge, opens a second window from a context menu, and closes a tab by its key',
  async ({ start }) => {
    const DISPLAY = await startScreen();
    const application = await start({ platform: 'win32', environment: { DISPLAY, NORIVA_HEADLESS: '0' } });
    const window = await signedInWindow(application);
    const row = (name: string) => window.getByRole('navigation').getByRole('button', { name }).first();

    const look = ['search', '--onlyvisible', '--name', 'Noriva dictation', 'getwindowgeometry'];
    const floatingBar = () => execFileSync('xdotool', look, { env: { DISPLAY }, encoding: 'utf8' });
    await expect.poll(floatingBar, { timeout: 60_000 }).toMatch(/Position: 1376,374.*Geometry: 64x112/s);

    await row('Files').click({ modifiers: ['Control'] });
    await row('To Do').click({ modifiers: ['Control'] });
    const tabs = () => window.locator('[data-tab-row="Tabs"]').getByRole('tab').count();
    await expect.poll(tabs).toBe(3);
    // Without a window manager, keys go to what lies under the pointer.
    const middle = await window.evaluate(() => [screenX + outerWidth / 2, screenY + outerHeight / 2]);
    const at = middle.map((place) => String(Math.round(place)));
    execFileSync('xdotool', ['mousemove', ...at, 'click', '1', 'key', 'ctrl+w'], { env: { DISPLAY } });
    await expect.poll(tabs).toBe(2);

    await row('Sessions').click({ button: 'right' });
    await window.getByRole('menuitem', { name: 'Open in New Window' }).click();
    for (const each of await mainWindows(application, 2)) await accountOf(each).waitFor();
  },
);
