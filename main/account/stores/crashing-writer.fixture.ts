/**
 * A process that keeps writes, sends them and settles them for as long as it lives, which another decides. It
 * says what it has done only once that is done, so that whoever ends it knows what may not be lost.
 */
import { once } from 'node:events';
import { createLocalData } from './local-data.ts';
import { createOutbox } from './outbox.ts';
import { keepWrite, markWrite, pendingWrites } from './outbox-writes.ts';

export interface WriterTask {
  folder: string;
  key: string;
  /** Rises from process to process, so that the order of all writes shows in their keys. */
  run: number;
  /** Sends what is left and ends, instead of going on for ever. */
  finish: boolean;
}

/** A write that is sent has to be answered before the writer goes on, as by a back end. */
export type WriterReport = { kept: string } | { sent: string } | { settled: string } | { torn: string };

async function work({ folder, key, run, finish }: WriterTask) {
  const owner: { sessionId: string; userId?: string } = { sessionId: 'session' };
  const databaseKey = () => Buffer.from(key, 'hex');
  const localData = createLocalData({
    dir: `${folder}/data`,
    sessionId: async () => owner.sessionId,
    key: databaseKey,
  });
  const outbox = createOutbox({
    dir: `${folder}/outbox`,
    environment: 'dev',
    owner: async () => ({ ...owner }),
    localData: localData.open,
    key: databaseKey,
  });
  let count = 0;

  async function keep() {
    const write = `${String(run).padStart(4, '0')}-${String(count++).padStart(6, '0')}`;
    const at = new Date().toISOString();
    keepWrite(await outbox.open(), { kind: 'todo', key: write, at, body: { text: 'x'.repeat(500) } });
    report({ kept: write });
  }

  async function sendAll() {
    for (const write of pendingWrites(await outbox.open(), 'todo')) {
      report({ sent: write.key });
      await once(process, 'message');
      if (markWrite(await outbox.open(), write.key, 'settled')) report({ settled: write.key });
    }
  }

  /** Each event is saved with the number of all: the two may never differ. */
  async function mirror() {
    const store = await localData.open();
    const events = store.events('s').length;
    const mark = Number(store.marks().get('events:s') ?? 0);
    if (events !== mark) report({ torn: `${events} events under the mark ${mark}` });
    const event = { id: `${run}-${count}`, author: 'user', timestamp: '' };
    store.saveEvents('s', [event], String(mark + 1));
  }

  if (!finish) {
    await keep();
    await keep();
  }
  owner.userId = 'user';
  await sendAll();
  while (!finish) {
    await keep();
    await keep();
    await mirror();
    await sendAll();
  }
}

function report(message: WriterReport) {
  process.send?.(message);
}

process.once('message', async (task: WriterTask) => {
  await work(task);
  process.disconnect();
});
