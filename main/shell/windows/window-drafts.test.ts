/*
 * Runs the drafts of windows against in-memory stores, with plain functions in place of the real
 * windows. A test ends a sign-in by calling setAside and putting a new store in `mirror`, and
 * closes a window by taking its key out of the list. The deps read those variables at each call,
 * so the same drafts object meets the change. The array index serves as contents id where a test
 * has several windows.
 */
import { expect, test } from 'vitest';
import { KEPT_PICTURES } from '../../account/stores/local-data.ts';
import { type LocalStore, openStore } from '../../account/stores/local-store.ts';
import { createWindowDrafts } from './window-drafts.ts';

test('what was being written when a sign-in ended by itself is there at the next one, and only then', async () => {
  const newStore = () => openStore(':memory:', Buffer.alloc(32));
  const outbox = newStore();
  // Reassigned below: openStore reads the variable when called, so the drafts find the new store
  // without being created again.
  let mirror = newStore();
  const drafts = createWindowDrafts({
    openStore: async () => mirror,
    openOutbox: async () => outbox,
    windows: { keyOf: () => 'main', keys: () => ['main'] },
  });
  await drafts.keep(0, 'message:a chat', 'Half a sent');
  // Moves the draft into the outbox and deletes it from the store, which can then be closed.
  await drafts.setAside();
  mirror.close();
  mirror = newStore();
  // read first moves what the outbox holds into the store of the new sign-in.
  expect(await drafts.read(0)).toEqual([['message:a chat', 'Half a sent']]);
  await drafts.keep(0, 'message:a chat', null);
  // Stays empty although read looks into the outbox again, because the move left no copy there.
  expect(await drafts.read(0)).toEqual([]);
});

test('a pasted picture comes back with the draft that names it, in whichever window, and else is cleared away', async () => {
  const newStore = () => openStore(':memory:', Buffer.alloc(32));
  const [outbox, first] = [newStore(), newStore()];
  let mirror = first;
  let windows = ['main', 'w2'];
  // Each start has its own memory of which store was cleared, as a new run of the application
  // would.
  const start = () =>
    createWindowDrafts({
      openStore: async () => mirror,
      openOutbox: async () => outbox,
      windows: { keyOf: (id) => windows[id], keys: () => windows },
    });
  const drafts = start();
  // Eight, four, four, four and twelve characters with four dashes make the 36 that the picture
  // pattern asks for.
  const [shot, other, unnamed] = [1, 2, 3].map((at) => `picture:0000000${at}-0000-4000-8000-000000000000`);
  if (!shot || !other || !unnamed) throw new Error('A name is missing.');
  const message: [string, string] = ['message:a chat', JSON.stringify({ items: [{ id: shot }] })];
  // The first read of a store clears pictures without a draft. Done here while there are none, it
  // leaves `other` alone in the reads that follow, though no draft names it yet.
  await drafts.read(0);
  // Pictures are kept under their place alone, without the window's key, so any window can save or
  // delete them.
  await drafts.keep(1, shot, 'bytes');
  await drafts.keep(1, ...message);
  await drafts.keep(0, other, 'more bytes');
  // Its window hasn't told of the draft yet.
  expect([await drafts.read(0), await drafts.read(1)]).toEqual([[], [message, [shot, 'bytes']]]);
  await drafts.keep(0, 'message:another', JSON.stringify({ items: [{ id: other }] }));
  await drafts.keep(0, unnamed, 'bytes that a crash left');

  // Closes w2, whose message and picture are now on offer to the first window.
  windows = ['main'];
  expect(await drafts.left(0)).toEqual([message, [shot, 'bytes']]);
  await drafts.setAside();
  mirror = newStore();
  // The first read after this finds a store not cleared yet: it brings everything over from the
  // outbox, then deletes `unnamed`, which stands in no draft.
  const next = start();
  // The message of the closed w2 is here too, since read takes over what closed windows left.
  // Sorted, because the order doesn't matter.
  expect((await next.read(0)).map(([place]) => place).sort()).toEqual(
    ['message:a chat', 'message:another', other, shot].sort(),
  );
  await next.keep(0, shot, null);
  await next.keep(0, other, null);
  // Moves and deletions must leave no picture in any of the three stores, also not in the first,
  // from which setAside took them.
  for (const store of [outbox, first, mirror]) expect(store.records(KEPT_PICTURES).size).toBe(0);
});

// letGo removes a draft where the place starts as given and the text inside its JSON is the same.
// The other three drafts each differ in one of these.
test('what arrives after its page has gone does not come back, and newer words of the same place do', async () => {
  const store = openStore(':memory:', Buffer.alloc(32));
  const drafts = createWindowDrafts({
    openStore: async () => store,
    windows: { keyOf: (id) => ['main', 'w2'][id], keys: () => ['main', 'w2'] },
  });
  const [first, newer] = ['Likes tea', 'Likes green tea'].map((text) => JSON.stringify({ text, over: '' }));
  await drafts.keep(0, 'person-notes:ken', first ?? '');
  await drafts.keep(0, 'person-notes:emma', first ?? '');
  // The same words at another place, which doesn't start with "person-notes:ken".
  await drafts.keep(0, 'message:ken', 'Likes tea');
  await drafts.keep(1, 'person-notes:ken', newer ?? '');
  await drafts.letGo('person-notes:ken', 'Likes tea');
  expect((await drafts.read(0)).map(([place]) => place)).toEqual(['message:ken', 'person-notes:emma']);
  // The second window has the same place but newer text, so its draft isn't the one that was
  // saved.
  expect(await drafts.read(1)).toEqual([['person-notes:ken', newer]]);
  store.close();
});

test('words come and go also where the disk has no room for their pictures', async () => {
  const withoutRoom = (): LocalStore => {
    const store = openStore(':memory:', Buffer.alloc(32));
    // Refuses pictures and passes other kinds on, so words can still be written to the same store.
    const saveRecords: LocalStore['saveRecords'] = (kind, ...records) => {
      if (kind === KEPT_PICTURES) throw new Error('database or disk is full');
      return store.saveRecords(kind, ...records);
    };
    return { ...store, saveRecords };
  };
  const shot = 'picture:00000001-0000-4000-8000-000000000000';
  const message: [string, string] = ['message:a chat', JSON.stringify({ items: [{ id: shot }] })];
  const outbox = withoutRoom();
  let mirror = openStore(':memory:', Buffer.alloc(32));
  const drafts = createWindowDrafts({
    openStore: async () => mirror,
    openOutbox: async () => outbox,
    windows: { keyOf: () => 'main', keys: () => ['main'] },
  });
  // The first store has room, so the picture is saved and is there to be moved.
  await drafts.keep(0, shot, 'bytes');
  await drafts.keep(0, ...message);
  // The words move first. The picture then fails in the outbox, which is logged and not thrown.
  await drafts.setAside();
  mirror = withoutRoom();
  // The new store refuses pictures as well, even the clearing of them, and read still gives the
  // words back, without the picture.
  expect(await drafts.read(0)).toEqual([message]);
});

// Goes through a draft's ways from window to window: kept apart while its window is open, offered
// once that is closed, and taken over by a page or by the next read.
test('each window finds its own drafts again, and the next page those of a window that is gone', async () => {
  const store = openStore(':memory:', Buffer.alloc(32));
  let windows = ['main', 'w2', 'w3'];
  const drafts = createWindowDrafts({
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
  // The other two windows are still open, so their drafts aren't on offer.
  expect(await drafts.left(0)).toEqual([]);

  windows = ['main'];
  // Asking moves nothing, so the second answer equals the first. w2 comes before w3 and wins
  // "message:another"; its "message:a chat" is held back because the first window has a draft
  // there.
  for (const _ of ['without room for it', 'with room'])
    expect(await drafts.left(0)).toEqual([['message:another', 'Also of the second']]);
  await drafts.takeOver(0, 'message:another', 'Also of the second');
  expect(await drafts.left(0)).toEqual([]);
  const both = [
    ['message:a chat', 'Of the first window'],
    ['message:another', 'Also of the second'],
  ];
  expect((await drafts.read(0)).toSorted()).toEqual(both);
  // Read twice to show that reading again neither loses nor swaps a draft while others still wait
  // for the same places.
  expect((await drafts.read(0)).toSorted()).toEqual(both);

  await drafts.keep(0, 'message:another', null);
  // Deleting its own draft frees the place, and the read takes over the one of w3 that was waiting
  // behind it.
  expect(await drafts.read(0)).toContainEqual(['message:another', 'Of the third']);

  // What had no room beside another draft of the same chat waits until that is sent.
  await drafts.keep(0, 'message:a chat', null);
  expect(await drafts.read(0)).toContainEqual(['message:a chat', 'Of the second']);
  store.close();
});
