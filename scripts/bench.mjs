/**
 * npm run bench: what must stay fast, each as a ratio of ours to the least that the same machine could do in the
 * same run. Names given as arguments choose among them.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { buildDatabaseFor, installBrowser, installPackages, ROOT } from './prepare.mjs';

const chosen = process.argv.slice(2);

installPackages();
installBrowser();
buildDatabaseFor();

const { buildApplication, buildNode } = await import('./build.mjs');
await buildApplication({ desktop: 'standin', services: 'standin' });

const suites = readdirSync(join(ROOT, 'bench')).filter((file) => file.endsWith('.bench.ts'));
const folder = mkdtempSync(join(ROOT, 'node_modules/.bench-'));
process.once('exit', () => rmSync(folder, { recursive: true, force: true }));
const entries = Object.fromEntries(
  suites.map((file) => [file.replace(/\.ts$/, ''), join(ROOT, 'bench', file)]),
);
await buildNode(entries, folder);

let slow = 0;
for (const suite of Object.keys(entries)) {
  const { benchmarks } = await import(pathToFileURL(join(folder, `${suite}.js`)).href);
  for (const { name, limit, run } of benchmarks) {
    if (chosen.length > 0 && !chosen.some((word) => `${suite} ${name}`.includes(word))) continue;
    const measured = await run();
    const within = measured <= limit;
    if (!within) slow++;
    console.log(
      `${within ? 'ok  ' : 'SLOW'} ${measured.toFixed(2).padStart(8)} of at most ${limit}   ${name}`,
    );
  }
}
process.exitCode = slow > 0 ? 1 : 0;
