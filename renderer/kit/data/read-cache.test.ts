import { expect, test } from 'vitest';
import type { LibraryChange } from '../../../main/library/library-change.ts';
import { later, settle } from '../page.fixture.ts';
import {
  createReadCache,
  forgetReads,
  MEMORY_LIMIT,
  type ReadCause,
  remember,
  sharedRead,
} from './read-cache.ts';

const change = (): LibraryChange => ({ kind: 'todos' });

/** Reads whose answers are the number of the read, given when the test says so. */
function createReading() {
  const cache = createReadCache();
  const running: ReturnType<typeof later<number>>[] = [];
  const load = () => {
    const read = later<number>();
    running.push(read);
    return read.promise;
  };
  return {
    cache,
    running,
    read: (how: ReadCause) => sharedRead(cache, 'todos', load, how),
    async end(place: number) {
      running[place]?.answer(place);
      await settle();
    },
  };
}

test('screens that open together share a read, and changes during it cost one more', async () => {
  const { read, running, end } = createReading();
  const opened = [read('open'), read('open'), read('open')];
  expect(running).toHaveLength(1);

  const [first, second] = [change(), change()];
  const followed = [read(first), read(first), read(second), read('open')];
  expect(running).toHaveLength(1);
  await end(0);
  expect(running).toHaveLength(2);
  await end(1);
  expect(await Promise.all(opened)).toEqual([0, 0, 0]);
  expect(await Promise.all(followed)).toEqual([1, 1, 1, 1]);

  read('open');
  expect(running).toHaveLength(3);
});

test('everyone who hears of one change joins the read that it started, and a failed read lets the next begin', async () => {
  const { read, running, end } = createReading();
  const heard = change();
  const [started, joined] = [read(heard), read(heard)];
  expect(running).toHaveLength(1);

  const next = read(change());
  running[0]?.fail(new Error('away'));
  await expect(started).rejects.toThrow('away');
  await expect(joined).rejects.toThrow('away');
  await end(1);
  expect(await next).toBe(1);
});

test('reading now starts at once, and later screens join that read', async () => {
  const { read, running, end } = createReading();
  read('open');
  const now = read('now');
  expect(running).toHaveLength(2);
  const joined = read('open');
  await end(0);
  await end(1);
  expect(await Promise.all([now, joined])).toEqual([1, 1]);
});

test('a read of an ended sign-in can no longer be joined, nor can the one that waits behind it', async () => {
  const { cache, read, running, end } = createReading();
  read('open');
  read(change());
  forgetReads(cache);
  read('open');
  expect(running).toHaveLength(2);
  await end(0);
  expect(running).toHaveLength(3);
  read('open');
  expect(running).toHaveLength(3);
  await end(1);
  read('open');
  expect(running).toHaveLength(4);
});

test('the answer written longest ago goes first, however often it was looked up', () => {
  const cache = createReadCache();
  for (let place = 0; place < MEMORY_LIMIT; place++) remember(cache, `key ${place}`, place);
  remember(cache, 'key 0', 'again');
  cache.values.get('key 1');
  remember(cache, 'one more', true);
  expect(cache.values.size).toBe(MEMORY_LIMIT);
  expect(cache.values.has('key 0')).toBe(true);
  expect(cache.values.has('key 1')).toBe(false);
});
