/*
 * Hands a command to a pipe whose every write fails, then checks that the failure stays on the
 * stream as its recorded error instead of surfacing as an unhandled one.
 */
import { Readable, Writable } from 'node:stream';
import { expect, it } from 'vitest';
import { connectDevTools } from './devtools.ts';

it('outlives a browser that ends while it is being spoken to', async () => {
  const commands = new Writable({ write: (_command, _encoding, done) => done(new Error('write EPIPE')) });
  const closed = new Promise((resolve) => commands.on('close', resolve));
  const { browser } = connectDevTools(commands, new Readable({ read() {} }));
  void browser.send('Target.getTargets');
  await closed;
  expect(commands.errored).toMatchObject({ message: 'write EPIPE' });
});
