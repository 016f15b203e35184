/** The gallery as it would be released, to use and to measure what the pages are made of. */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright-core';
import { findBrowser } from '../standins/desktop/find-browser.ts';

export interface BuiltGallery {
  browser: Browser;
  /** One group in a page of its own. */
  look: (group: string) => Promise<Page>;
  close: () => Promise<void>;
}

/** The bundler, which whoever bundles this module can't take along. */
interface BundlerTools {
  vite: Pick<typeof import('vite'), 'build' | 'preview'>;
  react: typeof import('@vitejs/plugin-react').default;
}

export async function buildGallery({ vite, react }: BundlerTools): Promise<BuiltGallery> {
  const root = join(process.cwd(), 'renderer');
  const outDir = mkdtempSync(join(tmpdir(), 'noriva-gallery-'));
  const settings = { configFile: false, logLevel: 'error', root } as const;
  const rollupOptions = { input: join(root, 'gallery/index.html') };
  await vite.build({ ...settings, plugins: [react()], build: { outDir, emptyOutDir: true, rollupOptions } });
  const server = await vite.preview({ ...settings, build: { outDir }, preview: { port: 0 } });
  const browser = await chromium.launch({ executablePath: findBrowser() });

  return {
    browser,
    async look(group) {
      const page = await browser.newPage({ viewport: { width: 1180, height: 760 }, reducedMotion: 'reduce' });
      await page.goto(`${server.resolvedUrls?.local[0]}gallery/?bare&group=${group}`);
      await page.getByRole('region').first().waitFor();
      return page;
    },
    async close() {
      await browser.close();
      await server.close();
      rmSync(outDir, { recursive: true, force: true });
    },
  };
}
