/** Long logs and very many of them, beside all else that an old account holds. */
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { longestHold, worked } from '../main/base/fixtures/longest-hold.fixture.ts';
import type { Computer } from '../main/library/computer.fixture.ts';
import { LARGE } from '../standins/services/accounts/large.ts';
import { CHAT, MEETING, onAccount, type Sizes, using } from './account-elsewhere.ts';
import type { Benchmark } from './benchmark.ts';

const THREADS = 300;
const threads = (count: number) => Array.from({ length: count }, () => [10, 20] as const);
/** "Thread 0" has turns of 1,000 steps, "Thread 1" has 100 turns. */
const OLD: Sizes = { ...LARGE, lines: 8000, threads: [[3, 1000], [100, 10], ...threads(THREADS)] };
const SETTLING_MS = 3_000;
const CHANGES = 100;
const ROUNDS = 3;

async function idOf(library: Computer['library'], title: string): Promise<string> {
  const rows = [...(await library.listSessions('recording')), ...(await library.listAgentConversations())];
  const row = rows.find((each) => each.title === title);
  if (!row) throw new Error(`The account has no "${title}".`);
  return 'id' in row ? row.id : row.sessionId;
}

/** Until the logs of all conversations are here, which are so many, and those of the recent recordings. */
async function pullAll({ library, store }: Computer, logs: number): Promise<void> {
  await library.syncAll();
  await library.listSessions('chat');
  await library.listAgentConversations();
  await library.prefetchDetails();
  while ((await store()).marks().size < logs) await pause(SETTLING_MS);
  await pause(SETTLING_MS);
}

/** The least of a few: whatever else falls into one only adds to it. */
async function leastOf(measure: () => Promise<number>): Promise<number> {
  let least = Number.POSITIVE_INFINITY;
  for (let round = 0; round < ROUNDS; round++) least = Math.min(least, await measure());
  return least;
}

function measureAll() {
  return onAccount(OLD, async ({ folder, start, happens }) => {
    // What the first request of a process loads belongs to its start.
    await fetch('data:,');
    const first = await leastOf(() => {
      rmSync(join(folder, 'data'), { recursive: true, force: true });
      return using(start('in bursts'), (computer) => longestHold(pullAll(computer, LARGE.chats + THREADS)));
    });
    const online = await using(start(), async ({ library }) => {
      await library.syncAll();
      await happens('a week passes');
      const week = await longestHold(library.syncAll().then(() => pause(SETTLING_MS)));

      const [meeting, thread] = [await idOf(library, MEETING), await idOf(library, 'Thread 0')];
      await Promise.all([library.getSession(meeting), library.getAgentConversation(thread)]);
      await happens('a line is said');
      const line = await longestHold(library.syncChat(meeting).then(() => library.getSession(meeting)));
      await happens('Thread 0 goes on');
      const step = await longestHold(
        library.syncChat(thread).then(() => library.getAgentConversation(thread)),
      );
      return { week, line, step };
    });
    const meeting = await leastOf(() =>
      using(start('offline'), async ({ library }) => {
        const id = await idOf(library, MEETING);
        return longestHold(library.getSession(id));
      }),
    );
    return using(start('offline'), async ({ library }) => {
      const list = await longestHold(library.listAgentConversations());
      const opened: number[] = [];
      for (const name of ['Thread 0', 'Thread 1'])
        opened.push(await longestHold(library.getAgentConversation(await idOf(library, name))));
      const deletion = await longestHold(
        library.forget(await idOf(library, MEETING)).then(() => pause(SETTLING_MS)),
      );
      return { first, ...online, list, meeting, thread: Math.max(...opened), deletion };
    });
  });
}

/** Three questions a day for five years. */
const ANSWERS = 6_000;

function measureChat() {
  return onAccount(
    { sessions: 20, chats: 10, files: 20, todos: 0, answers: ANSWERS },
    async ({ start, happens }) => {
      async function idOfChat({ library }: Computer): Promise<string> {
        const chats = await library.listSessions('chat');
        return chats.find(({ title }) => title === CHAT)?.id ?? '';
      }
      /** A message comes, and whoever is told reads. */
      const message = (read: () => Promise<unknown>) =>
        leastOf(async () => {
          await happens('something is asked');
          return longestHold(read());
        });

      const open = await using(start(), async (computer) => {
        const { library } = computer;
        await library.syncAll();
        const id = await idOfChat(computer);
        const read = () => library.getSession(id);
        await read();
        await pause(SETTLING_MS);
        const again = await leastOf(() => longestHold(read()));
        const asked = await message(() => library.syncChat(id).then(read));
        await happens('Noriva begins to answer');
        await library.syncAll();
        const meanwhile = await message(() => library.syncChat(id).then(read));
        const list = await leastOf(() => longestHold(library.listSessions('chat')));
        return { again, asked, meanwhile, list };
      });
      return using(start(), async (computer) => {
        const id = await idOfChat(computer);
        return { ...open, unopened: await message(() => computer.library.syncChat(id)) };
      });
    },
  );
}

/** Measured together, once for all its figures. */
function holds<Key extends string>(measure: () => Promise<Record<Key, number>>) {
  let measuring: ReturnType<typeof measure> | undefined;
  return async (of: Key): Promise<number> => {
    measuring ??= measure();
    return (await measuring)[of];
  };
}

const hold = holds(measureAll);
const chatHold = holds(measureChat);

/** What the core does about some changes of one thread, while a page shows the list of all. */
function changesAmong(count: number): Promise<number> {
  return onAccount({ sessions: 10, chats: 0, files: 20, todos: 0, threads: threads(count) }, (setting) =>
    using(setting.start(), async (computer) => {
      const { library } = computer;
      await pullAll(computer, count);
      const id = await idOf(library, 'Thread 0');
      let sum = 0;
      for (let change = 0; change < CHANGES; change++) {
        await setting.happens('Thread 0 goes on');
        const begun = worked();
        await library.syncChat(id);
        await library.listAgentConversations();
        sum += worked() - begun;
      }
      return sum;
    }),
  );
}

const HELD = 'milliseconds for which everything else is held up';
const LIMIT = 50;

export const benchmarks: Benchmark[] = [
  // The longest pieces are writes with which SQLite also carries its log of writes into the file.
  {
    name: `${HELD} while all logs of an old account are pulled, many at once`,
    limit: LIMIT,
    run: () => hold('first'),
  },
  { name: `${HELD} after a week away`, limit: LIMIT, run: () => hold('week') },
  { name: `${HELD} as a meeting of 8,000 lines is opened`, limit: LIMIT, run: () => hold('meeting') },
  { name: `${HELD} as it gets a line`, limit: LIMIT, run: () => hold('line') },
  { name: `${HELD} as it is deleted`, limit: LIMIT, run: () => hold('deletion') },
  { name: `${HELD} as a long thread is opened`, limit: LIMIT, run: () => hold('thread') },
  // A turn is one event, which is read and written whole.
  { name: `${HELD} as a turn of 1,000 steps goes on`, limit: LIMIT, run: () => hold('step') },
  { name: `${HELD} as ${THREADS} threads are listed first`, limit: LIMIT, run: () => hold('list') },
  { name: `${HELD} as a message comes into a chat of years`, limit: LIMIT, run: () => chatHold('asked') },
  { name: `${HELD} as one comes while Noriva answers there`, limit: LIMIT, run: () => chatHold('meanwhile') },
  { name: `${HELD} as one comes before that chat is opened`, limit: LIMIT, run: () => chatHold('unopened') },
  { name: `${HELD} as that chat is read again`, limit: LIMIT, run: () => chatHold('again') },
  { name: `${HELD} as chats are listed while Noriva answers`, limit: LIMIT, run: () => chatHold('list') },
  {
    name: `a change of one thread among ${THREADS}, against one among 3`,
    limit: 3,
    run: async () => (await changesAmong(THREADS)) / (await changesAmong(3)),
  },
];
