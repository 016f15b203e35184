import { mkdirSync, mkdtempSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

const at = (path: string) => fileURLToPath(new URL(`../../${path}`, import.meta.url));

interface BuildScript {
  buildNode: (
    input: object,
    outDir: string,
    replaced: { find: RegExp; replacement: string }[],
  ) => Promise<unknown>;
}

/** Bundles the core as a development run is bundled, in a folder of its own beside the packages. */
export async function buildBusyComputer(): Promise<{ folder: string; core: string }> {
  const { buildNode }: BuildScript = await import(at('scripts/build.mjs'));
  const cache = at('node_modules/.cache');
  mkdirSync(cache, { recursive: true });
  const folder = mkdtempSync(join(cache, 'busy-computer-'));
  const desktop = { find: /^electron$/, replacement: at('standins/desktop/electron.ts') };
  await buildNode({ core: at('e2e/busy-computer/core.ts') }, folder, [desktop]);
  return { folder, core: join(folder, 'core.js') };
}
