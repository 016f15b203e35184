import { setImmediate as nextRound } from 'node:timers/promises';
import { describe, expect, test, vi } from 'vitest';
import { large } from '../../../standins/services/accounts/large.ts';
import { listOf, type StoredRecord } from '../../base/values/stored-values.ts';
import {
  cutOff,
  diskFull,
  found,
  refusal,
  startAccount,
  startSynced,
  UNREACHABLE,
} from '../library.fixture.ts';
import type { Library } from '../library.ts';
import type { ListKind } from '../library-operations.ts';
import { READS } from './stored-records.ts';

/**
 * The keys are the list kinds, so a test can go from a kind to the requests of its pull, and the
 * junk test below also uses them to name the store's lists.
 */
const PULLS = {
  sessions: /GET \/sessions\/sync/,
  todos: /inbox-items\/sync/,
  files: /files\/sync/,
  tags: /item-tags\/sync/,
};

describe('a list', () => {
  test('waits for the back end once, in one pull for all readers, and never again on this computer', async () => {
    const { computer, logged } = await startAccount();
    const first = computer();
    // With no mark stored, `serve` awaits the pull itself, so its failure reaches the reader. The
    // mark stays undefined, and the next read has to wait again.
    first.line.meddler = async () => cutOff();
    await expect(first.library.listTodos(['open'])).rejects.toThrow(UNREACHABLE);

    first.line.meddler = undefined;
    // Drops the failed request, so that the count below covers only the three reads that follow.
    first.line.sent.length = 0;
    // Both reads start before either pull ends, so the second joins the first through
    // `list.syncing`. The third read, below, finds the list synced and asks for nothing: three
    // reads, one request.
    const [open, again] = await Promise.all([
      first.library.listTodos(['open']),
      first.library.listTodos(['open']),
    ]);
    await first.library.listTodos(['dismissed']);
    expect(open.map(({ title }) => title)).toContain('Dentist');
    expect(again).toEqual(open);
    expect(first.line.sent).toHaveLength(1);

    // The mark now comes from the store, so the list is hydrated but not yet synced. The read
    // answers from the stored rows while its pull fails in the background, where the failure is
    // logged and not thrown.
    const restarted = await first.restart();
    restarted.line.meddler = async () => cutOff();
    expect(await restarted.library.listTodos(['open'])).toEqual(open);
    await restarted.line.quiet();
    expect(logged).toHaveBeenLastCalledWith('[library] sync failed:', 'TypeError');
  });

  test('of many pages and writes is whole after a restart, and a pull without news tells nobody', async () => {
    const { computer, account, clock } = await startAccount();
    // These are more rows than fit one write: 1100 sessions go in as five slices of 200 and one of
    // 100, and the mark follows in a write of its own. Less the 50 chats, 1050 recordings remain.
    Object.assign(account, large(clock.now(), { sessions: 1100, chats: 50, todos: 600, files: 0 }).records);
    const first = computer();
    await first.library.syncAll();
    const { library, changes } = await first.restart();
    await library.syncAll();
    // No row differed from its stored copy, so every `save` answered false and `apply` had nothing
    // to announce.
    expect(changes).toEqual([]);
    expect(await library.listSessions('recording')).toHaveLength(1050);
    expect(await library.listTodos(['open', 'done'])).toHaveLength(600);
  });

  test('whose storing was cut short keeps its mark, and is whole after the next pull', async () => {
    const { computer, account, clock } = await startAccount();
    Object.assign(account, large(clock.now(), { sessions: 450, chats: 0, todos: 0, files: 0 }).records);
    const first = computer();
    const store = await first.store();
    // Taken before the spy is set, so that the first mocked call reaches the real write.
    const { saveRecords } = store;
    // 450 rows need slices of 200, 200 and 50. The first is stored and the second throws, so
    // neither the third nor the write with the mark is reached.
    vi.spyOn(store, 'saveRecords').mockImplementationOnce(saveRecords).mockImplementationOnce(diskFull);
    await expect(first.library.sync('sessions')).rejects.toThrow('disk is full');
    expect(store.records('sessions').size).toBe(200);
    // The 200 rows came without a mark, so the restarted list isn't hydrated: the read waits for a
    // pull from the very start instead of answering with part of the list.
    const { library } = await first.restart();
    expect(await library.listSessions('recording')).toHaveLength(450);
  });

  // The two rows with 403 differ only in their code, which shows that a known code goes before the
  // status. 422 has no words of its own and gets those for a back end out of reach.
  test.each([
    [404, 'x', 'This is no longer in your Noriva.'],
    [412, 'x', 'Noriva could not save that change. Try again.'],
    [403, 'x', 'Your Noriva sign-in cannot open this.'],
    [403, 'NOT_IN_BETA', 'To Do is turned off for your account.'],
    [422, 'x', UNREACHABLE],
  ])('that is refused with %i %s says why', async (status, code, words) => {
    const { library, line } = (await startAccount()).computer();
    line.meddler = async () => refusal(status, code);
    await expect(library.listTodos(['open'])).rejects.toMatchObject({ name: 'LibraryError', message: words });
  });

  test('keeps nothing of an answer that comes after a sign-out', async () => {
    const { computer, services } = await startAccount();
    const { library, signOut, store, changes } = computer();
    const answer = services.hold('GET /base/files/sync');
    const reading = library.listFiles();
    // The sign-out must fall between the request and its answer. Without this wait it could come
    // before anything was asked.
    await answer.arrived;
    signOut();
    answer.release();
    await expect(reading).rejects.toThrow('You signed out.');
    expect((await store()).marks().size).toBe(0);
    expect(changes).toEqual([]);
  });
});

describe('a bad answer', () => {
  // Counts on from page to page, so that each answer differs from the one before.
  let page = 0;
  // `pagesOf` throws at the first cursor it has already followed: 'a', 'a' fails on the second
  // page, and '0', '1', '0' on the third. The moving mark comes with a new cursor each time, so
  // that the cursor check doesn't fail first.
  test.each<[string, ListKind, (answer: StoredRecord) => object, string]>([
    [
      'a cursor that stands',
      'sessions',
      () => ({ nextCursor: 'a', syncHighWaterMark: 'm' }),
      'session sync cursor did not advance',
    ],
    [
      'cursors in a circle',
      'tags',
      () => ({ nextCursor: `${page++ % 2}` }),
      'tag sync cursor did not advance',
    ],
    [
      'a mark that moves',
      'sessions',
      () => ({ nextCursor: `${page}`, syncHighWaterMark: `${page++}` }),
      'window moved between pages',
    ],
    ['no list of all files', 'files', () => ({ allFileIds: undefined }), 'Invalid list of files.'],
    ['no rows', 'sessions', () => ({ sessions: null }), 'Invalid sync answer.'],
  ])('with %s fails the pull of the %s and changes nothing', async (_, kind, damage, failure) => {
    const { library, line, store, elsewhere, sessionId, changes } = await startSynced();
    // Gives the pull of the sessions a row to bring, so that storing it in spite of the failure
    // would show.
    await elsewhere.renameSession(sessionId('Stand-up'), 'Renamed');
    const stored = await store();
    const before = [stored.marks(), stored.records(kind)];
    line.rewrite(PULLS[kind], (answer) => ({ ...answer, ...damage(answer) }));
    await expect(library.sync(kind)).rejects.toThrow(failure);
    expect([stored.marks(), stored.records(kind)]).toEqual(before);
    expect(changes).toEqual([]);
  });

  test('with damaged rows and events, or a store with such, costs only those', async () => {
    const { computer, account, sessionId } = await startAccount();
    const { library, line, store } = computer();
    // Values that are no objects, an object whose id is a number, and one without an id.
    const junk = [null, 7, 'row', { id: 3 }, {}];
    for (const kind of Object.keys(PULLS)) (await store()).saveRecords(kind, [{ id: 'junk', value: [] }]);
    // The junk goes in front of the good rows of every array in the answer, `allFileIds` among
    // them, so a reader that gave up at the first bad entry would lose everything after it.
    line.rewrite(/\/sync|\/events\//, (answer) => {
      const lists = Object.entries(answer).filter(([, value]) => Array.isArray(value));
      return {
        ...answer,
        ...Object.fromEntries(lists.map(([name, rows]) => [name, [...junk, ...listOf(rows)]])),
      };
    });
    const recordings = account.sessions.filter(({ sessionType }) => sessionType === 'recording');
    expect(await library.listSessions('recording')).toHaveLength(recordings.length);
    expect(await library.listTodos(['dismissed'])).toHaveLength(1);
    expect((await library.listFiles()).length).toBeGreaterThan(3);
    expect((await library.getSession(sessionId('Stand-up'))).transcript.turns).toHaveLength(8);
  });
});

test.each<[string, (library: Library, id: string) => Promise<unknown>]>([
  ['a rename', (library, id) => library.renameSession(id, 'Renamed')],
  ['a detach', (library, id) => library.detachSessions([id])],
  ['a fetch', (library, id) => library.refreshSession(id)],
])('the late answer to %s does not bring back a chat that was deleted elsewhere', async (_, ask) => {
  const { library, line, sessionId, store } = await startSynced();
  const id = sessionId('Four days in Onomichi');
  // The request passes, and the chat is forgotten once the answer is there but before the library
  // gets it.
  line.meddler = (_sent, pass) => pass().finally(() => library.forget(id));
  await ask(library, id);
  expect((await store()).record('sessions', id)).toBeUndefined();
});

describe('a pull that was under way', () => {
  // One is a recording and the other a chat.
  test.each(['Stand-up', 'Four days in Onomichi'])('does not bring back the deleted "%s"', async (title) => {
    const { library, services, elsewhere, sessionId, store } = await startSynced();
    const id = sessionId(title);
    // Without a change the pull would not bring this row, and the test would pass without testing
    // anything.
    await elsewhere.renameSession(id, 'Changed, so that it is pulled');
    const answer = services.hold('GET /sessions/sync');
    const pull = library.sync('sessions');
    await answer.arrived;
    await library.deleteSessions([id]);
    answer.release();
    await pull;
    expect((await store()).record('sessions', id)).toBeUndefined();
  });

  test('overwrites neither a to-do that was saved meanwhile nor a new order', async () => {
    const { library, services, elsewhere, todoId, line } = await startSynced();
    const id = todoId('Dentist');
    await elsewhere.updateInboxItem(id, { title: 'Dentist at ten' });
    const shown = async () =>
      found((await library.listTodos(['open', 'done'])).find((todo) => todo.id === id));
    // One answer is held for the pull below and one for the pull that comes after it, so that the
    // row can be looked at between the two.
    const [old, next] = [
      services.hold('GET /sessions/inbox-items/sync'),
      services.hold('GET /sessions/inbox-items/sync'),
    ];
    const pull = library.sync('todos');
    await old.arrived;
    await library.setTodoDone(id, true);
    await library.landTodoWrites(id);
    await library.placeTodos([{ id, sortOrder: 99 }]);
    old.release();
    await pull;
    // The title from elsewhere stands beside the state and the order that were set here.
    expect(await shown()).toMatchObject({ state: 'done', title: 'Dentist at ten', sortOrder: 99 });
    next.release();
    await line.quiet();
    // The 99 holds only until a pull that began after the move brings the back end's own number.
    expect((await shown()).sortOrder).not.toBe(99);
  });
});

test('to-dos are asked for from ten minutes before the newest one known', async () => {
  const { library, line, account } = await startSynced();
  const newest = Math.max(...account.todos.map(({ updatedAt }) => Date.parse(updatedAt)));
  await library.sync('todos');
  // With a newest change at 12:00 the pull asks from 11:50. Rows of those ten minutes come again,
  // and unchanged ones make no news.
  expect(line.sent[0]?.query.lastSyncTime).toBe(new Date(newest - 600_000).toISOString());
});

test('attachments without their session have all files pulled again, once', async () => {
  const { library, line, account } = await startSynced();
  const unlinked = { id: 'unlinked', metadata: { source: 'attachment' } };
  line.rewrite(PULLS.files, (answer) => ({
    ...answer,
    files: [unlinked],
    allFileIds: [unlinked, ...account.files].map(({ id }) => id),
  }));
  // The first pull starts at the mark and meets the attachment, the second starts from 1970, and
  // the third is back at the mark although the attachment still has no session.
  for (let pull = 0; pull < 3; pull += 1) await library.sync('files');
  expect(line.sent.map(({ query }) => String(query.lastSyncTime).startsWith('1970'))).toEqual([
    false,
    true,
    false,
  ]);
});

test('a reply is read here once and sent until the back end has it, or is read elsewhere', async () => {
  const read: string[] = [];
  const { library, line, account, elsewhere, sessionId } = await startSynced({
    onRead: (id) => read.push(id),
  });
  read.length = 0;
  const [here, there] = [sessionId('Noriva AI Chat'), sessionId('Why the tests take nine minutes')];
  const replyOf = (id: string) => found(account.sessions.find((session) => session.id === id)?.replyAt);
  // The answer keeps the order of the question and leaves out the unknown id and the session
  // without an unread reply.
  expect(await library.unreadAmong([there, 'unknown', sessionId('Stand-up'), here])).toEqual([there, here]);

  line.meddler = async () => cutOff();
  await library.markRead(here, replyOf(here));
  await library.markRead(here, replyOf(here));
  await line.quiet();
  expect(line.sent).toHaveLength(1);

  line.meddler = undefined;
  await elsewhere.markRead(there, replyOf(there));
  // The first catch-up sends the mark that the cut line kept back, and the second has none left to
  // send. With the failed try that makes two requests.
  await library.syncAll();
  await library.syncAll();
  expect(account.reads[here]).toBe(replyOf(here));
  expect(line.sentTo(/\/read$/)).toHaveLength(2);
  expect(await library.unreadAmong([there, here])).toEqual([]);
  // Each conversation is reported once, whether it was read here or the news came with a pull.
  expect(read).toEqual([here, there]);
});

test('a start reads the marks of two thousand read conversations a few at a time', async () => {
  const { library, store } = (await startAccount()).computer();
  const stored = await store();
  const value = { readThrough: '2026-10-04T07:00:00.000Z', sent: true };
  stored.saveRecords(
    READS,
    Array.from({ length: 2000 }, (_, at) => ({ id: `conversation ${at}`, value })),
  );
  const reading = vi.spyOn(stored, 'recordsAfter');
  const portions = () => reading.mock.calls.filter(([kind]) => kind === READS).length;

  const catchUp = library.syncAll().then(() => 'done');
  const inEachRound: number[] = [];
  // Each pass lets the event loop go round once and notes how many portions were read in that
  // round, until the catch-up wins the race.
  for (let before = 0; (await Promise.race([catchUp, nextRound()])) !== 'done'; before = portions())
    inEachRound.push(portions() - before);
  // A maximum of 1 says that no round read two portions, and also that the marks were read through
  // `recordsAfter` at all.
  expect(Math.max(...inEachRound)).toBe(1);
});
