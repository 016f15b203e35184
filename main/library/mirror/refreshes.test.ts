/*
 * Checks that reads and writes which failed for a passing reason are made again, using a clock
 * that moves only by hand. `startTimed` hands the library that clock's `schedule`, so a retry is
 * due only when a test calls `wait`. The tests share one course: cause trouble through
 * `line.meddler`, the sign-in or the store, take it away, wait half a minute, and look at what was
 * sent or is now shown.
 */
import { expect, test, vi } from 'vitest';
import { FrontendApiError } from '../../account/sign-in/frontend-api.ts';
import { createHandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import { type ComputerOptions, SIGNED_IN } from '../computer.fixture.ts';
import { cutOff, diskFull, found, refusal, startSynced } from '../library.fixture.ts';

async function startTimed(options?: Partial<ComputerOptions>) {
  const { schedule, pass } = createHandClock();
  const started = await startSynced({ schedule, ...options });
  async function wait(minutes: number): Promise<void> {
    // One step is 30 seconds, the shortest pause before a retry, so `wait(0.5)` covers just the
    // first one. Letting the line go quiet after each step allows a retry to fail and schedule its
    // successor before time moves on.
    for (let halves = 0; halves < minutes * 2; halves++) {
      pass(30_000);
      await started.line.quiet();
    }
  }
  return { ...started, wait };
}

test.each([
  ['the back end is busy', refusal(429)],
  ['the sign-in service is away', new FrontendApiError(503)],
])('a list that a catch-up could not read because %s is read soon after', async (_, trouble) => {
  let isAway = false;
  const { library, line, wait, elsewhere, sessionId } = await startTimed({
    signedIn() {
      if (isAway && trouble instanceof Error) throw trouble;
      return SIGNED_IN;
    },
  });
  await elsewhere.renameSession(sessionId('Stand-up'), 'Renamed elsewhere');
  isAway = true;
  // The body of a `Response` can be read only once, so each request needs its own copy.
  if (trouble instanceof Response) line.meddler = async () => trouble.clone();
  await library.syncAll();
  await line.quiet();
  isAway = false;
  line.meddler = undefined;
  await wait(0.5);
  expect((await library.listSessions('recording')).map(({ title }) => title)).toContain('Renamed elsewhere');
});

test('a day of trouble costs a few reads an hour, and what fails after it is soon read again', async () => {
  const { library, line, wait, signOut } = await startTimed();
  const pulls = () => line.sentTo(/sessions\/sync/).length;
  line.meddler = async () => refusal(503);
  await library.syncAll();
  await line.quiet();
  expect(pulls()).toBe(1);
  await wait(24 * 60);
  // The pauses grow from half a minute over 1, 2 and 4 minutes to 8 and stay there. That makes 4
  // turns in the first 7.5 minutes and some 179 in the rest of the day, about 184 pulls with the
  // first.
  expect(pulls()).toBeLessThan(200);

  line.meddler = undefined;
  // The longest pause is eight minutes, so within this hour all that was missed succeeds and
  // `takeTurn` sets the count of turns back to 0.
  await wait(60);
  line.sent.length = 0;
  await wait(60);
  expect(line.sent).toEqual([]);
  line.meddler = async () => refusal(503);
  await library.syncAll();
  await wait(0.5);
  // One pull is the catch-up's and one the retry's. Had the count not gone back to 0, the retry
  // would come only after eight minutes.
  expect(pulls()).toBe(2);

  signOut();
  line.sent.length = 0;
  await wait(60);
  expect(line.sent).toEqual([]);
});

test('words that only the storage kept back are fetched soon after', async () => {
  const { library, line, wait, elsewhere, fileId } = await startTimed();
  const file = fileId('Release 2.4.md');
  const text = async () => (await library.getFile(file)).text;
  await text();
  await elsewhere.renameFile(file, 'Release 2.5.md');
  await library.syncAll();
  // The address of the file is still given out, and only the fetch of its words fails.
  line.meddler = async ({ route }, pass) => (route.endsWith('/files/url') ? pass() : cutOff());
  await text();
  await line.quiet();
  line.rewrite(/\/documents\//, (answer) => ({ ...answer, content: 'Newer' }));
  await wait(0.5);
  // With the line cut again, the new words can come only from what the retry has stored.
  line.meddler = async () => cutOff();
  expect(await text()).toBe('Newer');
});

test('news that could not be read when they were told are read soon after', async () => {
  const { library, line, wait, elsewhere, sessionId } = await startTimed();
  const id = sessionId('Release notes for 2.4');
  // Opening the chat makes it one that is held here, with events to refresh.
  await library.getSession(id);
  await elsewhere.renameSession(id, 'Renamed elsewhere');
  line.meddler = async () => refusal(503);
  // Either call may reject while the back end refuses, and that must not end the test.
  await Promise.allSettled([library.sync('sessions'), library.syncChat(id, true)]);
  line.meddler = undefined;
  line.sent.length = 0;
  await wait(0.5);
  expect(line.sentTo(/events/)).toHaveLength(1);
  expect((await library.listSessions('chat')).map(({ title }) => title)).toContain('Renamed elsewhere');
});

test.each([
  ['the line', cutOff],
  ['a busy back end', () => refusal(503)],
])('what %s kept from the other devices for a moment goes to them soon after', async (_, trouble) => {
  const { library, line, wait, account, todoId } = await startTimed();
  const [id, chat] = [todoId('Dentist'), found(account.sessions.find(({ replyAt }) => replyAt)).id];
  line.meddler = async () => trouble();
  await library.setTodoDone(id, true);
  // The time lies after any reply in the account, so the mark is news to the back end.
  await library.markRead(chat, '2100-01-01T00:00:00.000Z');
  await line.quiet();
  line.meddler = undefined;
  await wait(0.5);
  expect(account.todos.find((todo) => todo.id === id)?.state).toBe('done');
  expect(account.reads[chat]).toBe('2100-01-01T00:00:00.000Z');
  line.sent.length = 0;
  await wait(60);
  // Once delivered, neither the tick nor the mark is sent again.
  expect(line.sent).toEqual([]);
});

test('ticks that a full disk held up are sent soon after there is room', async () => {
  const { library, line, wait, account, store } = await startTimed();
  const open = account.todos.filter(({ state }) => state === 'open').slice(0, 2);
  const full = vi.spyOn(await store(), 'saveRecords').mockImplementation(diskFull);
  // The tick must not reject although its write to the store throws.
  for (const { id } of open) await library.setTodoDone(id, true);
  await line.quiet();
  full.mockRestore();
  await wait(0.5);
  const states = open.map(({ id }) => account.todos.find((todo) => todo.id === id)?.state);
  expect(states).toEqual(['done', 'done']);
});
