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

const chosen = process.argv.slice(2);

installPackages();
installTestTools();
buildDatabaseFor();

const checks =
  chosen.length > 0 ? [] : [['scripts/types.mjs'], ['node_modules/@biomejs/biome/bin/biome', 'check']];
const sound = checks.map((check) => node(...check)).every(Boolean);

const { buildForThisRun } = await import('./build.mjs');
await buildForThisRun();

const report = join(mkdtempSync(join(tmpdir(), 'noriva-tests-')), 'report.json');
const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${report}`];
const tested = node('node_modules/vitest/vitest.mjs', 'run', ...reporters, ...chosen);
const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(report, 'utf8'));

console.log(`${numPassedTests} passed, ${numFailedTests} failed`);
process.exitCode = sound && tested ? 0 : 1;

function node(...args) {
  return spawnSync(process.execPath, args, { cwd: ROOT, stdio: 'inherit' }).status === 0;
}
