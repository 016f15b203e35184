import { type ChildProcess, fork } from 'node:child_process';
import { randomBytes, randomInt } from 'node:crypto';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from 'vite';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { WriterReport, WriterTask } from './crashing-writer.fixture.ts';

const COMPUTERS = 4;
const CRASHES = 30;
/** So many steps take over what the last run left, and keep, send and settle some more. */
const MOST_STEPS = 16;

let folder: string;
beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'noriva-crash-'));
  await build({
    configFile: false,
    logLevel: 'error',
    build: {
      ssr: join(import.meta.dirname, 'crashing-writer.fixture.ts'),
      outDir: join(folder, 'program'),
      rollupOptions: { output: { format: 'cjs', entryFileNames: 'writer.cjs' } },
    },
  });
});
afterAll(() => rmSync(folder, { recursive: true, force: true }));

/** A writer that waits for its task. To start one takes longer than its work does. */
function startWriter(): ChildProcess {
  return fork(join(folder, 'program', 'writer.cjs'), {
    env: { ...process.env, NODE_PATH: join(process.cwd(), 'node_modules') },
  });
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

  let next = startWriter();
  for (let run = 0; run <= CRASHES; run++) {
    const writer = next;
    const finish = run === CRASHES;
    if (!finish) next = startWriter();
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
