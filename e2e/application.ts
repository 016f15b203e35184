/**
 * Tests of the whole application, each on a computer of its own: the services that it reaches, and a home folder in
 * which a later start of the same test finds what an earlier one left there.
 *
 *   test('…', async ({ start, services }) => {
 *     const { desktop, control } = await start({ platform: 'darwin' });
 *   });
 */
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFailed, onTestFinished, test as plainTest } from 'vitest';
import {
  type RunningApplication,
  removeHome,
  type StartOptions,
  startApplication,
} from '../standins/desktop/driver/driver.ts';
import { startServices } from '../standins/services/services.ts';

/** What was made last ends first: the application, and then what it stands on. */
export const test = plainTest
  .extend('services', async () => {
    const services = await startServices();
    onTestFinished(services.stop);
    // Mika's last call would get its notes some twenty seconds from now, and an automation would then begin a chat
    // about it, amid whichever test is still running. Here that call stays on its way.
    services.accountOf('user_mika').transcriptions = [];
    return services;
  })
  .extend('home', () => {
    const home = mkdtempSync(join(tmpdir(), 'noriva-home-'));
    onTestFinished(() => removeHome(home));
    return home;
  })
  .extend('start', ({ services, home }) => async (options: StartOptions = {}) => {
    const application = await startApplication({ services: services.origin, home, ...options });
    onTestFinished(application.stop);
    onTestFailed(() => console.error(`The application wrote:\n${application.log()}`));
    return application;
  });

/** All of the main windows, as soon as there are so many. */
export async function mainWindows({ desktop }: RunningApplication, count: number): Promise<Page[]> {
  const pages = () =>
    desktop
      .context()
      .pages()
      .filter((page) => page.url().includes('/window/index.html'));
  await expect.poll(() => pages().length).toBe(count);
  return pages();
}
