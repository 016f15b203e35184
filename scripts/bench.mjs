/**
 * npm run bench: what must stay fast, as a ratio of ours to the least that the same machine could do in the same run,
 * or as milliseconds of work. Names given as arguments choose among the files of bench/.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { buildDatabase, installBrowser, installPackages, ROOT } from './prepare.mjs';

const chosen = process.argv.slice(2);

installPackages();
installBrowser();
await buildDatabase();

const { buildForThisRun, buildNode, scratchFolder } = await import('./build.mjs');
await buildForThisRun();

const isChosen = (file) => chosen.length === 0 || chosen.some((word) => file.includes(word));
const suites = readdirSync(join(ROOT, 'bench')).filter(
  (file) => file.endsWith('.bench.ts') && isChosen(file),
);
const folder = scratchFolder();
const entries = Object.fromEntries(
  suites.map((file) => [file.replace(/\.ts$/, ''), join(ROOT, 'bench', file)]),
);
await buildNode(entries, folder);

let slow = 0;
for (const suite of Object.keys(entries)) {
  const address = pathToFileURL(join(folder, `${suite}.js`)).href;
  const { benchmarks } = await import(address);
  for (const [place, { name, limit = Number.POSITIVE_INFINITY, run }] of benchmarks.entries()) {
    const tell = (verdict, measured) => {
      const bound = Number.isFinite(limit) ? ` of at most ${limit}` : '';
      console.log(`${verdict.padEnd(5)} ${measured.toFixed(2).padStart(8)}${bound}   ${name}`);
    };
    let measured = await run();
    if (measured > limit) {
      // Now and then a page or a core is slow at all that it does. What is slow itself is so the next time, too.
      tell('again', measured);
      const anew = await import(`${address}?anew`);
      measured = await anew.benchmarks[place].run();
    }
    if (measured > limit) slow++;
    tell(measured > limit ? 'SLOW' : 'ok', measured);
  }
}
process.exitCode = slow > 0 ? 1 : 0;
