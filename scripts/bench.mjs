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

/** What comes closer than this to its limit is measured three times. */
const CLOSE = 0.9;

/** Loaded anew for each round, since benchmarks of one file may share what they measured. */
async function benchmarksOf(suite, round) {
  const { benchmarks } = await import(`${pathToFileURL(join(folder, `${suite}.js`))}?${round}`);
  return benchmarks;
}

let slow = 0;
for (const suite of Object.keys(entries)) {
  const measure = async (place, round) => (await benchmarksOf(suite, round))[place].run();
  const benchmarks = await benchmarksOf(suite, 1);
  for (const [place, { name, limit = Number.POSITIVE_INFINITY }] of benchmarks.entries()) {
    const times = [await measure(place, 1)];
    // Now and then a page or a core is slow at all that it does. The middle tells what is slow itself.
    if (times[0] > CLOSE * limit) times.push(await measure(place, 2), await measure(place, 3));
    const middle = times.toSorted((one, other) => one - other)[Math.floor(times.length / 2)];
    const isSlow = middle > limit;
    if (isSlow) slow++;
    const bound = Number.isFinite(limit) ? ` of at most ${limit}` : '';
    const all = times.length > 1 ? ` (${times.map((time) => time.toFixed(2)).join(', ')})` : '';
    console.log(`${isSlow ? 'SLOW' : 'ok  '} ${middle.toFixed(2).padStart(8)}${bound}   ${name}${all}`);
  }
}
process.exitCode = slow > 0 ? 1 : 0;
