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
import { newerNode } from './newer-node.mjs';
import { buildDatabase, installPackages, installTestTools, ROOT } from './prepare.mjs';

const WITHOUT_THE_CORE = ['--project=pages', '--project=gallery'];
const WITH_THE_CORE = ['--project=core', '--project=application'];
/** What opens databases. A newer Node has Electron's version; `outbox-crash.test.ts` has both already. */
const WITH_ELECTRONS_DATABASE = [
  '--project=core',
  'main/account/stores/encrypted-database',
  'main/account/stores/local',
  'main/account/stores/outbox.test',
  'main/dictation/history',
  'main/live/kept',
];

const chosen = process.argv.slice(2);
const outcomes = [];
const reports = [];

installPackages();
const database = buildDatabase();
installTestTools();
const electronsNode = await newerNode();

// The tests reach nothing but this machine, and every program that they start would read the certificates first.
delete process.env.NODE_EXTRA_CA_CERTS;

if (chosen.length === 0) {
  run(process.execPath, 'scripts/types.mjs');
  run(process.execPath, 'node_modules/@biomejs/biome/bin/biome', 'check');
  test(WITHOUT_THE_CORE);
}

const { buildForThisRun } = await import('./build.mjs');
await Promise.all([buildForThisRun(), database]);
test(chosen.length === 0 ? WITH_THE_CORE : chosen);
if (chosen.length === 0) test(WITH_ELECTRONS_DATABASE, electronsNode);

const count = (name) => reports.reduce((sum, report) => sum + report[name], 0);
for (const { name, status, assertionResults } of reports.flatMap(({ testResults }) => testResults)) {
  if (status === 'failed') console.log(`Failed: ${name}`);
  for (const { fullName, failureMessages } of assertionResults) {
    if (failureMessages?.length > 0) console.log(`  ${fullName}\n    ${failureMessages[0].split('\n', 1)}`);
  }
}
console.log(`${count('numPassedTests')} passed, ${count('numFailedTests')} failed`);
process.exitCode = outcomes.every(Boolean) ? 0 : 1;

function test(which, program = process.execPath) {
  const report = join(mkdtempSync(join(tmpdir(), 'noriva-tests-')), 'report.json');
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${report}`];
  run(program, 'node_modules/vitest/vitest.mjs', 'run', ...reporters, ...which);
  reports.push(JSON.parse(readFileSync(report, 'utf8')));
}

function run(program, ...args) {
  outcomes.push(spawnSync(program, args, { cwd: ROOT, stdio: 'inherit' }).status === 0);
}
