/**
 * What a request of a page costs on top of the platform's own: the bridge object before it, the checks and the
 * switchboard behind it.
 */
import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { BridgeObject } from '../main/bridge/tables/bridge-object.ts';
import { startApplication } from '../standins/desktop/driver/driver.ts';
import { buildSmallCore } from '../standins/desktop/driver/small-core.ts';
import type { Benchmark } from './benchmark.ts';

declare const noriva: BridgeObject;
declare const bare: (key: string) => Promise<unknown>;

const ROUNDS = 15;

/** Round by round against the bare request, so that a busy machine slows both; the middle round counts. */
async function ratio(answer: 'short' | 'long', times: number): Promise<number> {
  const { folder, core } = await buildSmallCore('bench/bridge/core.ts', 'bench/bridge/both-ways.ts');
  writeFileSync(join(folder, 'page.html'), '<!doctype html><title>Requests</title>');
  const application = await startApplication({ core });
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
