import { fork } from 'node:child_process';
import { randomBytes, randomInt } from 'node:crypto';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from 'vite';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Loopback, startLoopback } from '../back-end/loopback.fixture.ts';
import type { WriterReport, WriterTask } from './crashing-writer.fixture.ts';

const COMPUTERS = 4;
const CRASHES = 30;

let folder: string;
let server: Loopback;
beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'noriva-crash-'));
  server = await startLoopback();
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
afterAll(async () => {
  await server.close();
  rmSync(folder, { recursive: true, force: true });
});

/** Starts the writer, and ends it at some moment of its work unless it is to finish. */
async function runWriter(task: WriterTask): Promise<WriterReport[]> {
  const reports: WriterReport[] = [];
  const writer = fork(join(folder, 'program', 'writer.cjs'), {
    env: { ...process.env, NODE_PATH: join(process.cwd(), 'node_modules') },
  });
  const ended = once(writer, 'exit');
  writer.on('message', (report: WriterReport) => {
    reports.push(report);
    if ('working' in report && !task.finish) setTimeout(() => writer.kill('SIGKILL'), randomInt(200));
  });
  writer.send(task);
  const [code, signal] = await ended;
  expect([code, signal]).toEqual(task.finish ? [0, null] : [null, 'SIGKILL']);
  return reports;
}

test('no write is lost or applied twice, wherever the process ends', { timeout: 120_000 }, async () => {
  const computers = Array.from({ length: COMPUTERS }, async (_, computer) => {
    const home = join(folder, `computer-${computer}`);
    const path = `/computer-${computer}`;
    const task = { folder: home, url: `${server.url}${path}`, key: randomBytes(32).toString('hex') };
    const kept: string[] = [];
    const settled = new Set<string>();
    let seen = 0;
    for (let run = 0; run <= CRASHES; run++) {
      const sentAgain: string[] = [];
      const before = new Set(settled);
      for (const report of await runWriter({ ...task, run, finish: run === CRASHES })) {
        if ('kept' in report) kept.push(report.kept);
        if ('settled' in report) settled.add(report.settled);
        expect(report).not.toHaveProperty('torn');
      }
      const arrived = server.seen.filter((request) => request.path.startsWith(path)).slice(seen);
      seen += arrived.length;
      for (const request of arrived) {
        const key = request.path.slice(path.length + 1);
        if (before.has(key)) sentAgain.push(key);
      }
      expect(sentAgain).toEqual([]);
    }

    const applied = new Set(
      server.seen
        .filter((request) => request.path.startsWith(path))
        .map((request) => request.path.slice(path.length + 1)),
    );
    expect(kept.length).toBeGreaterThan(CRASHES);
    expect(kept.filter((key) => !applied.has(key))).toEqual([]);
    expect([...applied]).toEqual([...applied].sort());
    const files = ['data', 'outbox'].flatMap((name) => readdirSync(join(home, name)));
    expect(files.filter((name) => name.includes('unreadable'))).toEqual([]);
  });
  await Promise.all(computers);
});
