/** A page of the file goes bad. The engine notices when it is read, perhaps long after the file was opened. */
import { randomBytes } from 'node:crypto';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { deferred } from '../../base/deferred.ts';
import { startAccount, startSynced } from '../library.fixture.ts';
import type { Library } from '../library.ts';
import { TODO_STATES } from '../todos/todo.ts';

const PAGE_BYTES = 4096;
const DAMAGES = 12;

test('pages that read again at each change show everything, whichever part of the file is damaged', async () => {
  const { computer, sessionId } = await startAccount();
  const folder = mkdtempSync(join(tmpdir(), 'noriva-damaged-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const [recording, agent] = [sessionId('Weekly planning'), sessionId('Export bookings as CSV')];
  const reads: ((library: Library) => Promise<unknown>)[] = [
    (library) => library.listSessions('recording'),
    (library) => library.listSessions('chat'),
    (library) => library.listTodos(TODO_STATES),
    (library) => library.listFiles(),
    (library) => library.getSession(recording),
    async (library) => (await library.getAgentConversation(agent))?.messages,
  ];

  const first = computer({ folder });
  await first.library.syncAll();
  await first.library.prefetchDetails();
  for (const read of reads) await read(first.library);
  await first.line.quiet();
  const whole = await Promise.all(reads.map((read) => read(first.library)));
  await first.quit();
  const path = join(folder, 'data', readdirSync(join(folder, 'data'))[0] ?? '');
  const bytes = readFileSync(path);
  const pages = bytes.length / PAGE_BYTES;

  for (let damage = 0; damage < DAMAGES; damage += 1) {
    const page = Math.floor((damage / DAMAGES) * pages);
    const from = page * PAGE_BYTES;
    writeFileSync(path, Buffer.from(bytes).fill(randomBytes(PAGE_BYTES), from, from + PAGE_BYTES));
    const shown: unknown[] = [];
    const show = (library: Library) =>
      reads.map((read, at) =>
        read(library).then(
          (answer) => (shown[at] = answer),
          (failure) => (shown[at] = failure.message),
        ),
      );
    const again = computer({ folder, onChange: () => void show(again.library) });
    await Promise.all(show(again.library));
    await again.library.syncAll();
    await again.library.prefetchDetails();
    await again.line.quiet();
    expect([page, shown]).toEqual([page, whole]);
    await again.quit();
  }
});

test('words that are on their way when the library is begun anew arrive all the same, the newest last', async () => {
  const { library, line, account, store, todoId } = await startSynced();
  const id = todoId('Dentist');
  const [sent, late] = [deferred(), deferred()];
  line.meddler = async (_, pass) => {
    line.meddler = undefined;
    sent.resolve();
    await late.promise;
    return pass();
  };
  for (const title of ['Dentist at three', 'Dentist at four']) await library.updateTodo(id, { title });
  await sent.promise;
  vi.spyOn(await store(), 'isOver').mockReturnValue(true);
  for (let reads = 0; reads < 2; reads += 1) await library.listTodos(TODO_STATES);
  setTimeout(late.resolve, 200);
  await late.promise;
  await line.quiet();
  await expect.poll(() => account.todos.find((todo) => todo.id === id)?.title).toBe('Dentist at four');
});
