import { once } from 'node:events';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { becomeReady } from './refusals.ts';
import { utilityProcess } from './utility-process.ts';

const ECHO = `
process.parentPort.once('message', ({ data }) => {
  process.parentPort.postMessage({ data, argument: process.argv[2], home: process.env.ECHO_HOME });
  process.exit(3);
});`;

test('a program beside the core speaks with it and ends', async () => {
  becomeReady();
  const folder = await mkdtemp(join(tmpdir(), 'noriva-program-'));
  const script = join(folder, 'echo.js');
  await writeFile(script, ECHO);
  const program = utilityProcess.fork(script, ['run'], { env: { ECHO_HOME: folder }, stdio: 'pipe' });
  const exited = once(program, 'exit');
  const answered = once(program, 'message');
  program.postMessage({ bytes: new Uint8Array([1, 2]) });
  expect(await answered).toEqual([
    { data: { bytes: new Uint8Array([1, 2]) }, argument: 'run', home: folder },
  ]);
  expect(await exited).toEqual([3]);
  expect(program.pid).toBeUndefined();
  await rm(folder, { recursive: true });
});
