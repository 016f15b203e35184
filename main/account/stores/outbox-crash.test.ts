import { type ChildProcess, fork } from 'node:child_process';
import { randomBytes, randomInt } from 'node:crypto';
import { once } from 'node:events';
import { readdirSync, rmSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { WriterReport, WriterTask } from './crashing-writer.fixture.ts';

const COMPUTERS = 4;
const CRASHES = 30;
/** So many steps take over what the last run left, and keep, send and settle some more. */
const MOST_STEPS = 16;

interface BuildScript {
  scratchFolder: () => string;
  buildNode: (input: object, folder: string, surroundings: object) => Promise<void>;
}

let folder: string;
let electronsNode: string;
beforeAll(async () => {
  const { scratchFolder, buildNode }: BuildScript = await import(resolve('scripts/build.mjs'));
  const { newerNode } = await import(resolve('scripts/newer-node.mjs'));
  folder = scratchFolder();
  const writer = join(import.meta.dirname, 'crashing-writer.fixture.ts');
  const built = ['standin', 'electron'].map((desktop) =>
    buildNode({ writer }, join(folder, desktop), { desktop }),
  );
  [electronsNode] = await Promise.all([newerNode(), ...built]);
});
afterAll(() => rmSync(folder, { recursive: true, force: true }));

/**
 * A writer that waits for its task. To start one takes longer than its work does. Every other one has the database
 * that Electron has, and goes on from what the other version left as it crashed.
 */
function startWriter(run: number): ChildProcess {
  return run % 2 === 0
    ? fork(join(folder, 'standin/writer.js'))
    : fork(join(folder, 'electron/writer.js'), { execPath: electronsNode });
}

/** Lets a writer work, and ends it at some moment unless it is to finish. */
async function runWriter(writer: ChildProcess, task: WriterTask): Promise<WriterReport[]> {
  const reports: WriterReport[] = [];
  const ended = once(writer, 'exit');
  const steps = task.finish ? Number.POSITIVE_INFINITY : randomInt(1, MOST_STEPS);
  writer.on('message', (report: WriterReport) => {
    // Somewhere within the next steps, however fast the machine is.
    if (reports.push(report) === steps) setTimeout(() => writer.kill('SIGKILL'), randomInt(5));
    // The writer may be gone by then.
    if ('sent' in report) writer.send('taken', () => undefined);
  });
  writer.send(task);
  const [code, signal] = await ended;
  expect([code, signal]).toEqual(task.finish ? [0, null] : [null, 'SIGKILL']);
  return reports;
}

/** Crashes one computer's application again and again, and then lets it finish. */
async function crashComputer(name: string): Promise<void> {
  const home = join(folder, name);
  const key = randomBytes(32).toString('hex');
  const kept: string[] = [];
  const applied = new Set<string>();
  const settled = new Set<string>();

  let next = startWriter(0);
  for (let run = 0; run <= CRASHES; run++) {
    const writer = next;
    const finish = run === CRASHES;
    if (!finish) next = startWriter(run + 1);
    for (const report of await runWriter(writer, { folder: home, key, run, finish })) {
      expect(report).not.toHaveProperty('torn');
      if ('kept' in report) kept.push(report.kept);
      if ('settled' in report) settled.add(report.settled);
      if ('sent' in report) {
        expect(settled).not.toContain(report.sent);
        applied.add(report.sent);
      }
    }
  }

  expect(kept.length).toBeGreaterThan(CRASHES);
  expect(kept.filter((write) => !applied.has(write))).toEqual([]);
  expect([...applied]).toEqual([...applied].sort());
  const files = ['data', 'outbox'].flatMap((part) => readdirSync(join(home, part)));
  expect(files.filter((file) => file.includes('unreadable'))).toEqual([]);
}

test('no write is lost or applied twice, wherever the process ends', { timeout: 180_000 }, async () => {
  await Promise.all(Array.from({ length: COMPUTERS }, (_, number) => crashComputer(`computer-${number}`)));
});
