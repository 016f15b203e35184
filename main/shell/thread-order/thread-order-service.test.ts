import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { createRecordFile } from '../../base/record-file.ts';
import {
  EMPTY_THREAD_ORDER,
  isThreadOrder,
  type ThreadOrder,
  type ThreadOrderChange,
} from './thread-order.ts';
import { createThreadOrder } from './thread-order-service.ts';

/** A library that refuses to change some pins, and does its work only when it is let. */
function open({ refused = [] as string[], pinned = [] as string[] } = {}) {
  let account = 'mika';
  let generation = 1;
  let release = () => {};
  const isPinned = new Set(pinned);
  const announced: ThreadOrder[] = [];
  let gate: Promise<void> | undefined;
  const threadOrder = createThreadOrder({
    accountId: async () => account,
    generation: () => generation,
    orders: createRecordFile(join(mkdtempSync(join(tmpdir(), 'order-')), 'order.json'), isThreadOrder),
    pins: {
      async set(ids, wanted) {
        await gate;
        for (const id of ids.filter((each) => !refused.includes(each))) {
          if (wanted) isPinned.add(id);
          else isPinned.delete(id);
        }
        if (ids.some((id) => refused.includes(id))) throw new Error('Some sessions could not be pinned.');
      },
      pinned: async (ids) => new Set(ids.filter((id) => isPinned.has(id))),
    },
    onChange: (order) => announced.push(order),
  });
  return {
    ...threadOrder,
    announced,
    isPinned,
    hold() {
      gate = new Promise((resolve) => {
        release = resolve;
      });
    },
    release: () => release(),
    signIn(next: string) {
      account = next;
      generation += 1;
    },
  };
}

const WORK: ThreadOrderChange = { kind: 'create', id: 'work', name: 'Work', place: 1, ids: ['a'] };

test('threads move as far as their pins do, and the refusal is told', async () => {
  const { change, get, announced, isPinned } = open({ refused: ['b'], pinned: ['a'] });
  const toPinned = (...ids: string[]) => change({ kind: 'move', ids, section: null, pinned: true, place: 1 });
  await expect(toPinned('a', 'b', 'c')).rejects.toThrow('Some sessions could not be pinned.');
  expect(await get()).toEqual({ sections: [], rows: { a: { place: 1 }, c: { place: 1 } } });
  await expect(toPinned('b')).rejects.toThrow('Some sessions could not be pinned.');
  expect(announced).toHaveLength(1);

  await change({ ...WORK, ids: ['a', 'c'] });
  expect([...isPinned]).toEqual([]);
  expect((await get()).rows).toEqual({ a: { section: 'work' }, c: { section: 'work' } });
});

test('the last of several quick moves decides, and a new section is made all the same', async () => {
  const { change, get, hold, release } = open({ pinned: ['x'] });
  hold();
  const changes = [
    change({ kind: 'move', ids: ['x'], section: null }),
    change({ ...WORK, ids: ['a'] }),
    change({ kind: 'move', ids: ['a'], section: null, place: 1 }),
    change({ kind: 'move', ids: ['a'], section: 'work', place: 2 }),
  ];
  release();
  await Promise.all(changes);
  expect(await get()).toEqual({
    sections: [{ id: 'work', name: 'Work', place: 1 }],
    rows: { a: { place: 2, section: 'work' } },
  });
});

test('a change is for the account that asked for it, or for none', async () => {
  const { change, get, hold, release, signIn, announced } = open({ pinned: ['a'] });
  await change({ ...WORK, ids: ['b'] });
  hold();
  const waiting = [change({ ...WORK, id: 'home' }), change({ kind: 'delete', id: 'work' })];
  signIn('jonas');
  release();
  expect(await Promise.all(waiting)).toEqual([EMPTY_THREAD_ORDER, EMPTY_THREAD_ORDER]);
  expect(await get()).toEqual(EMPTY_THREAD_ORDER);
  expect(announced).toHaveLength(1);
  signIn('mika');
  expect((await get()).sections).toHaveLength(1);
});
