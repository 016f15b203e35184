/**
 * npm test: everything that must hold before a change lands, on a machine that may have nothing of it yet.
 * The last line counts the tests of all suites together.
 *
 *   npm test -- main/shell      only the tests of these paths, without the other checks
 */
import { spawnSync } from 'node:child_process';
import { mkdtempSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buildDatabaseFor, installPackages, installTestTools, ROOT } from './prepare.mjs';

const WITHOUT_THE_CORE = ['--project=pages', '--project=gallery'];
const WITH_THE_CORE = ['--project=core', '--project=application'];

const chosen = process.argv.slice(2);
const outcomes = [];
const reports = [];

installPackages();
const database = buildDatabaseFor();
installTestTools();

// The tests reach nothing but this machine, and every program that they start would read the certificates first.
delete process.env.NODE_EXTRA_CA_CERTS;

if (chosen.length === 0) {
  node('scripts/types.mjs');
  node('node_modules/@biomejs/biome/bin/biome', 'check');
  test(WITHOUT_THE_CORE);
}

const { buildForThisRun } = await import('./build.mjs');
await Promise.all([buildForThisRun(), database]);
test(chosen.length === 0 ? WITH_THE_CORE : chosen);

const count = (name) => reports.reduce((sum, report) => sum + report[name], 0);
for (const { name, status } of reports.flatMap(({ testResults }) => testResults)) {
  if (status === 'failed') console.log(`Failed: ${name}`);
}
console.log(`${count('numPassedTests')} passed, ${count('numFailedTests')} failed`);
process.exitCode = outcomes.every(Boolean) ? 0 : 1;

function test(which) {
  const report = join(mkdtempSync(join(tmpdir(), 'noriva-tests-')), 'report.json');
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${report}`];
  node('node_modules/vitest/vitest.mjs', 'run', ...reporters, ...which);
  reports.push(JSON.parse(readFileSync(report, 'utf8')));
}

function node(...args) {
  outcomes.push(spawnSync(process.execPath, args, { cwd: ROOT, stdio: 'inherit' }).status === 0);
}
