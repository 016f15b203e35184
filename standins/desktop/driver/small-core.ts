import { mkdirSync, mkdtempSync } from 'node:fs';
import { join, resolve } from 'node:path';

interface BuildScript {
  buildNode: (input: object, folder: string, surroundings: object) => Promise<unknown>;
  buildBridgeScript: (name: string, script: string, folder: string, surroundings: object) => Promise<unknown>;
}

export interface SmallCore {
  /** To be removed after the tests. */
  folder: string;
  /** For the driver. */
  core: string;
}

/**
 * Bundles a core of a test's own, as a development run is bundled, in a folder beside the packages. The paths are
 * those from the root of the project. The bridge script lies beside the core as `bridge.cjs`.
 */
export async function buildSmallCore(core: string, bridge?: string): Promise<SmallCore> {
  const { buildNode, buildBridgeScript }: BuildScript = await import(resolve('scripts/build.mjs'));
  const surroundings = { desktop: 'standin', services: 'standin' };
  const cache = resolve('node_modules/.cache');
  mkdirSync(cache, { recursive: true });
  const folder = mkdtempSync(join(cache, 'core-'));
  await Promise.all([
    buildNode({ core: resolve(core) }, folder, surroundings),
    bridge && buildBridgeScript('bridge', resolve(bridge), folder, surroundings),
  ]);
  return { folder, core: join(folder, 'core.js') };
}
