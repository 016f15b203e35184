import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'vite';

const at = (path: string) => fileURLToPath(new URL(`../../${path}`, import.meta.url));

/** Bundles the copy as a development run is bundled, and answers where its core lies. */
export async function buildInstalledCopy(folder: string): Promise<string> {
  await build({
    configFile: false,
    logLevel: 'warn',
    root: at(''),
    resolve: {
      alias: [
        { find: /^electron$/, replacement: at('standins/desktop/electron.ts') },
        { find: /^.*\/shell\/network\.ts$/, replacement: at('standins/services/network.ts') },
        { find: /^.*\/updates\/update-client\.ts$/, replacement: at('standins/services/update-client.ts') },
      ],
    },
    ssr: { noExternal: true, external: ['electron-updater', 'playwright-core'] },
    build: {
      ssr: true,
      outDir: folder,
      emptyOutDir: false,
      rollupOptions: {
        input: { core: at('e2e/installed-copy/core.ts') },
        output: { entryFileNames: '[name].js' },
      },
    },
  });
  return join(folder, 'core.js');
}
