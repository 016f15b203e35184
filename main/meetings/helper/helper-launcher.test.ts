/*
 * Checks where the helper program is looked for and how a running one is talked to. `run` writes a
 * small Node script as the helper, launches it and gathers its log, messages and exit, so the
 * launcher works over real pipes.
 */
import { writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { scratchFolder } from '../../base/fixtures/scratch-folder.fixture.ts';
import { LONGEST_LINE_BYTES } from '../../base/read-lines.ts';
import { createHelperLauncher, helperEntry } from './helper-launcher.ts';

/**
 * The scripts start through a `#!` line, which Windows does not honour.
 */
const withScripts = test.skipIf(process.platform === 'win32');

function run(script: string | undefined) {
  const path = join(scratchFolder(), 'helper.cjs');
  // Without a script no file is written, so the start itself fails.
  if (script) writeFileSync(path, `#!${process.execPath}\n${script}`, { mode: 0o755 });
  const log: string[] = [];
  const messages: unknown[] = [];
  const helper = createHelperLauncher(path, (line) => log.push(line), '/data')();
  helper.onMessage((message) => messages.push(message));
  return { helper, log, messages, exit: new Promise((exited) => helper.onExit(exited)) };
}

test('finds the program in the bundle, or a debug build before a release build', () => {
  const facts = { appPath: '/work', exePath: '/Noriva.app/Contents/MacOS/Noriva' };
  const find = (isPackaged: boolean, exists: (path: string) => boolean) =>
    helperEntry({ ...facts, isPackaged }, exists);
  expect(find(true, () => true)).toBe(resolve('/Noriva.app/Contents/Helpers/NorivaMacHelper'));
  expect(find(true, () => false)).toBeUndefined();
  expect(find(false, () => true)).toBe(resolve('/work/native/mac-helper/.build/debug/NorivaMacHelper'));
  expect(find(false, (path) => path.includes('release'))).toMatch(/release/);
});

withScripts(
  'reads on after lines that are no JSON or too long, and hears the last before the exit',
  async () => {
    // The script waits for a command before it writes. The blank line on stderr is skipped, the
    // two quotes push the repeated string over the line limit, and setting `exitCode` instead of
    // calling `process.exit` lets the pipes empty.
    const { helper, log, messages, exit } = run(`
    process.stdin.once('data', (command) => {
      console.error('one\\n\\ntwo');
      console.log('not JSON');
      console.log(JSON.stringify('x'.repeat(${LONGEST_LINE_BYTES})));
      console.log(JSON.stringify({ got: JSON.parse(command), long: 'é'.repeat(100000), in: process.env.NORIVA_MEETING_DATA }));
      process.exitCode = 3;
      process.stdin.destroy();
    });`);
    helper.send({ type: 'pause' });

    expect(await exit).toBe(3);
    expect(messages).toEqual([{ got: { type: 'pause' }, long: 'é'.repeat(100_000), in: '/data' }]);
    const unreadable = '[meeting] helper wrote a line that is not JSON';
    // The two streams are read separately, so their lines may come in either order.
    expect(log.sort()).toEqual([unreadable, unreadable, '[meeting] one', '[meeting] two']);
    // Writing to a program that has ended must not throw; the error handler on its stdin takes the
    // failure.
    helper.send({ type: 'resume' });
  },
);

withScripts.each([
  ['is killed', 'setInterval(() => {}, 1000)'],
  ['is not there', undefined],
])('a program that %s exits without a code', async (_, script) => {
  const { helper, exit } = run(script);
  helper.send({ type: 'pause' });
  if (script) helper.kill();
  // A signal leaves the exit code null, and a failed start has no pid; both come out as undefined.
  expect(await exit).toBeUndefined();
});
