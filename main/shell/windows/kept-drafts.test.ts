import { expect, test } from 'vitest';
import { openStore } from '../../account/stores/local-store.ts';
import { createKeptDrafts } from './kept-drafts.ts';

test('what was being written when a sign-in ended by itself is there at the next one, and only then', async () => {
  const newStore = () => openStore(':memory:', Buffer.alloc(32));
  const outbox = newStore();
  let mirror = newStore();
  const drafts = createKeptDrafts({
    openStore: async () => mirror,
    openOutbox: async () => outbox,
    windows: { keyOf: () => 'main', keys: () => ['main'] },
  });
  await drafts.keep(0, 'message:a chat', 'Half a sent');
  await drafts.setAside();
  mirror.close();
  mirror = newStore();
  expect(await drafts.read(0)).toEqual([['message:a chat', 'Half a sent']]);
  await drafts.keep(0, 'message:a chat', null);
  expect(await drafts.read(0)).toEqual([]);
});

test('each window finds its own drafts again, and the next page those of a window that is gone', async () => {
  const store = openStore(':memory:', Buffer.alloc(32));
  let windows = ['main', 'w2', 'w3'];
  const drafts = createKeptDrafts({
    openStore: async () => store,
    windows: { keyOf: (id) => windows[id], keys: () => windows },
  });
  await drafts.keep(0, 'message:a chat', 'Of the first window');
  await drafts.keep(1, 'message:a chat', 'Of the second');
  await drafts.keep(1, 'message:another', 'Also of the second');
  await drafts.keep(2, 'message:another', 'Of the third');
  await drafts.keep(0, 'message:sent', 'Gone out');
  await drafts.keep(0, 'message:sent', null);
  expect(await drafts.read(0)).toEqual([['message:a chat', 'Of the first window']]);
  expect(await drafts.read(1)).toHaveLength(2);
  expect(await drafts.left(0)).toEqual([]);

  windows = ['main'];
  for (const _ of ['without room for it', 'with room'])
    expect(await drafts.left(0)).toEqual([['message:another', 'Also of the second']]);
  await drafts.takeOver(0, 'message:another', 'Also of the second');
  expect(await drafts.left(0)).toEqual([]);
  const both = [
    ['message:a chat', 'Of the first window'],
    ['message:another', 'Also of the second'],
  ];
  expect((await drafts.read(0)).toSorted()).toEqual(both);
  expect((await drafts.read(0)).toSorted()).toEqual(both);

  await drafts.keep(0, 'message:another', null);
  expect(await drafts.read(0)).toContainEqual(['message:another', 'Of the third']);

  // What had no room beside another draft of the same chat waits until that is sent.
  await drafts.keep(0, 'message:a chat', null);
  expect(await drafts.read(0)).toContainEqual(['message:a chat', 'Of the second']);
  store.close();
});
