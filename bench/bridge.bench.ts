/**
 * What a request of a page costs on top of the platform's own: the bridge object before it, the checks and the
 * switchboard behind it.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { BridgeObject } from '../main/bridge/tables/bridge-object.ts';
import { startApplication } from '../standins/desktop/driver.ts';
import type { Benchmark } from './benchmark.ts';

declare const noriva: BridgeObject;
declare const bare: (key: string) => Promise<unknown>;

interface BuildScript {
  buildNode: (input: object, outDir: string, replaced: object[]) => Promise<unknown>;
  buildBridgeScript: (name: string, entry: string, outDir: string, desktop: 'standin') => Promise<unknown>;
}

/** The bundled benchmarks lie as deep in the project as this. */
const at = (path: string) => fileURLToPath(new URL(`../../${path}`, import.meta.url));

async function buildCore(folder: string): Promise<string> {
  const { buildNode, buildBridgeScript }: BuildScript = await import(at('scripts/build.mjs'));
  const desktop = { find: /^electron$/, replacement: at('standins/desktop/electron.ts') };
  await Promise.all([
    buildNode({ core: at('bench/bridge/core.ts') }, folder, [desktop]),
    buildBridgeScript('both-ways', at('bench/bridge/both-ways.ts'), folder, 'standin'),
  ]);
  writeFileSync(join(folder, 'page.html'), '<!doctype html><title>Requests</title>');
  return join(folder, 'core.js');
}

const ROUNDS = 15;

/** Round by round against the bare request, so that a busy machine slows both; the middle round counts. */
async function ratio(answer: 'short' | 'long', times: number): Promise<number> {
  const cache = at('node_modules/.cache');
  mkdirSync(cache, { recursive: true });
  const folder = mkdtempSync(join(cache, 'bridge-'));
  const application = await startApplication({ core: await buildCore(folder) });
  const page = await application.page(/page\.html/);
  const ratios = await page.evaluate(
    async ([key, count, rounds]) => {
      async function millisecondsFor(request: () => Promise<unknown>): Promise<number> {
        const begun = performance.now();
        for (let time = 0; time < count; time += 1) await request();
        return performance.now() - begun;
      }
      const found: number[] = [];
      while (found.length < rounds) {
        const least = await millisecondsFor(() => bare(key));
        found.push((await millisecondsFor(() => noriva.cache.get(key))) / least);
      }
      return found;
    },
    [answer, times, ROUNDS] as const,
  );
  await application.stop();
  rmSync(folder, { recursive: true });
  return ratios.sort((one, other) => one - other)[Math.floor(ROUNDS / 2)] ?? Number.NaN;
}

const NAME = 'times as long as the platform’s bare request: a request of a page';

export const benchmarks: Benchmark[] = [
  { name: NAME, limit: 1.5, run: () => ratio('short', 200) },
  { name: `${NAME} with an answer of 1 MB`, limit: 1.5, run: () => ratio('long', 10) },
];
