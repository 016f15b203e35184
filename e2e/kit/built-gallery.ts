/** The gallery as it would be released, to use and to measure what the pages are made of. */
import { execFileSync } from 'node:child_process';
import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright-core';
import { findUnseenBrowser } from '../../standins/desktop/browser/find-browser.ts';

/** Nobody's: every request for it is answered from the built files. */
const ORIGIN = 'https://gallery.invalid';

export interface BuiltGallery {
  browser: Browser;
  /** The gallery itself, with its list of groups. */
  open: () => Promise<Page>;
  /** One group in a page of its own. */
  look: (group: string, options?: BrowserContextOptions) => Promise<Page>;
  close: () => Promise<void>;
}

export async function buildGallery(): Promise<BuiltGallery> {
  const folder = mkdtempSync(join(tmpdir(), 'noriva-gallery-'));
  // In a process of its own: this one may play another system, for which the bundler has no programs here.
  const bundler = ['node_modules/vite/bin/vite.js', 'build', 'renderer/gallery', '--logLevel', 'error'];
  // Several tests may build at once: each has a folder of its own.
  const place = ['--bypass-lock', '--emptyOutDir', '--outDir', folder];
  execFileSync(process.execPath, [...bundler, ...place], { stdio: 'inherit' });
  const browser = await chromium.launch({ executablePath: findUnseenBrowser() });

  async function open(choices = '', options: BrowserContextOptions = {}) {
    const page = await browser.newPage({
      baseURL: `${ORIGIN}/index.html`,
      viewport: { width: 1180, height: 760 },
      reducedMotion: 'reduce',
      ...options,
    });
    await page.route(`${ORIGIN}/**`, (route) => {
      const path = join(folder, new URL(route.request().url()).pathname);
      return existsSync(path) ? route.fulfill({ path }) : route.fulfill({ status: 404 });
    });
    await page.goto(choices);
    return page;
  }

  return {
    browser,
    open: () => open(),
    async look(group, options) {
      const page = await open(`?bare&group=${group}`, options);
      await page.getByRole('region').first().waitFor();
      return page;
    },
    async close() {
      await browser.close();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}
