/** Computers on an account whose services run on a thread of their own, so that none of their time counts. */
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { isMainThread, parentPort, Worker, workerData } from 'node:worker_threads';
import { type Computer, SIGNED_IN, startComputer } from '../main/library/computer.fixture.ts';
import type { Account } from '../standins/services/accounts/account.ts';
import { addAgentThread } from '../standins/services/accounts/agent-threads.ts';
import { addChat } from '../standins/services/accounts/chats.ts';
import { createDiary } from '../standins/services/accounts/diary.ts';
import { type AccountSizes, large } from '../standins/services/accounts/large.ts';
import { createLibrary, eventAt, type Library } from '../standins/services/accounts/library.ts';
import { mikaHerself } from '../standins/services/accounts/mika.ts';
import { addRecording } from '../standins/services/accounts/recordings.ts';
import { standInAddress } from '../standins/services/addresses.ts';
import { startServices } from '../standins/services/services.ts';

/**
 * Crosses to the worker as workerData, which clones it, so a new field has to be cloneable:
 * numbers and arrays pass, a function would throw.
 */
export interface Sizes extends AccountSizes {
  /** Threads of an agent on another computer, "Thread 0" and so on: so many turns, each of so many steps. */
  threads?: readonly (readonly [turns: number, steps: number])[];
  /** Of one more meeting, "The whole assembly". */
  lines?: number;
  /** Questions and answers of one more chat, "Noriva for years". */
  answers?: number;
}

const DAY = 24 * 3_600_000;
/**
 * changeLog and the events below find their sessions by these titles, so a renamed title has to
 * change here and not in one place alone.
 */
export const MEETING = 'The whole assembly';
export const CHAT = 'Noriva for years';

function accountOf({ threads = [], lines = 0, answers = 0, ...sizes }: Sizes, now: number): Account {
  const account = large(now, sizes);
  // The spread copies one level deep. What the helpers add reaches the returned account only
  // through the nested objects that both share, so they have to change those in place and not put
  // new ones on library.
  const library = { ...createLibrary(mikaHerself(), createDiary(now)), ...account };
  // Thread 0 starts one day before now, Thread 1 two days, and so on, so a higher number means an
  // older thread.
  threads.forEach(([turns, steps], place) => {
    addThread(library, `Thread ${place}`, now - (place + 1) * DAY, turns, steps);
  });
  if (lines > 0) addMeeting(library, lines);
  if (answers > 0) addLongChat(library, answers);
  return account;
}

function addThread(library: Library, name: string, startedAt: number, turns: number, steps: number): void {
  addAgentThread(library, {
    name,
    title: name,
    startedAt,
    agent: { provider: 'claude', deviceId: 'another', providerThreadId: name },
    turns: Array.from({ length: turns }, (_, turn) => ({
      after: turn,
      minutes: 1,
      you: `Please mend check ${turn}.`,
      did: Array.from({ length: steps }, (__, step) => ({
        toolKind: 'execute',
        title: `Ran check ${step} of the tables`,
        content: [{ terminal: { tail: 'All tides are in order.\n'.repeat(20) } }],
      })),
      reply: 'The check failed on an empty list. It reads the list first now.',
    })),
  });
}

function addMeeting(library: Library, lines: number): void {
  const said = (line: number) =>
    `${['Mika', 'Elin', 'Priya'][line % 3]}: ${'The harbour needs a longer pier. '.repeat(1 + (line % 5))}`;
  addRecording(library, {
    name: MEETING,
    title: MEETING,
    startedAt: library.diary.now - DAY,
    minutes: 120,
    gist: 'Everybody spoke.',
    notes: 'Everybody spoke.',
    transcript: Array.from({ length: lines }, (_, line) => said(line)).join('\n'),
  });
}

/** One in three answers takes a look at something first. */
function addLongChat(library: Library, answers: number): void {
  // In minutes, hence the factor 60,000 for the start. Three answers put the start 24 hours back
  // and the questions at 0, 480 and 960, which leaves eight hours between the last one and now.
  const apart = 8 * 60;
  const look = { tool: 'memory_search', args: { query: 'harbour' }, result: { results: [] } };
  addChat(library, {
    name: CHAT,
    title: CHAT,
    startedAt: library.diary.now - answers * apart * 60_000,
    exchanges: Array.from({ length: answers }, (_, answer) => ({
      after: answer * apart,
      you: `What did we decide about pier ${answer}?`,
      steps: answer % 3 === 0 ? [look] : [],
      reply: 'The harbour needs a longer pier. '.repeat(1 + (answer % 10)),
    })),
  });
}

/** What happens on the person's other devices. */
const EVENTS = {
  /** In the meeting. */
  'a line is said': ({ account, now, stamp }: Visit) => {
    // One stamp serves the line, its event and the session's row; a second call could give them
    // different times.
    const updateTime = stamp();
    const line = { author: 'Speaker 1', content: 'The tide comes at nine.', updateTime };
    changeLog(account, MEETING, updateTime, (log) => [...log, eventAt(updateTime, now, line)]);
  },
  /** In the chat. */
  'something is asked': ({ account, now, stamp }: Visit) => {
    const updateTime = stamp();
    const asked = { author: 'user', content: 'When does the tide come?', updateTime };
    changeLog(account, CHAT, updateTime, (log) => [...log, eventAt(updateTime, now, asked)]);
  },
  'Noriva begins to answer': ({ account, stamp }: Visit) => {
    const updateTime = stamp();
    const turn = { taskId: 'the answer', status: 'running', startedAt: updateTime };
    // The log stays as it is: the running turn goes into the row's state, beside what the state
    // held before.
    account.sessions = account.sessions.map((row) =>
      row.title === CHAT ? { ...row, updateTime, state: { ...row.state, turn } } : row,
    );
  },
  /** Its last turn gets another event. */
  'Thread 0 goes on': ({ account, stamp }: Visit) => {
    const updateTime = stamp();
    // The number of events stays the same. The last one keeps its content and gets the new time,
    // as does the row.
    changeLog(account, 'Thread 0', updateTime, (log) =>
      log.map((event, place) => (place === log.length - 1 ? { ...event, updateTime } : event)),
    );
  },
  'a week passes': ({ account, stamp }: Visit) => {
    // Of 90 rows, places 0, 30 and 60 change, and besides them whichever has a title that starts
    // with "Thread". Each takes a stamp of its own.
    account.sessions = account.sessions.map((row, place) =>
      place % 30 === 0 || row.title.startsWith('Thread') ? { ...row, updateTime: stamp() } : row,
    );
    account.todos = account.todos.map((row, place) =>
      place % 10 === 0 ? { ...row, updatedAt: stamp() } : row,
    );
  },
};

/**
 * Derived from what visit() hands to its callback, so that the events here stay in step with the
 * services without a type of their own.
 */
type Visit = Parameters<Parameters<Awaited<ReturnType<typeof startServices>>['visit']>[1]>[0];
type Log = Visit['account']['events'][string];

/**
 * Gives a session a changed log and a new time together. A session without a log starts from an
 * empty one, and a title that no session has changes nothing and raises no error.
 */
function changeLog(
  account: Visit['account'],
  title: string,
  updateTime: string,
  change: (log: Log) => Log,
): void {
  account.sessions = account.sessions.map((row) => {
    if (row.title !== title) return row;
    account.events[row.id] = change(account.events[row.id] ?? []);
    return { ...row, updateTime };
  });
}

// onAccount loads this same module again as a worker, and this branch is the worker's half. It
// would run in whatever worker imports the module, so import it from the main thread.
if (!isMainThread) {
  const services = await startServices({ account: accountOf(workerData, Date.now()) });
  services.signIn.clients.push({ tokens: [], sessions: [SIGNED_IN] });
  parentPort?.on('message', (event: keyof typeof EVENTS) => {
    // The change is made before the event's name goes back, so the main thread can take that
    // answer as the sign to go on.
    services.visit(SIGNED_IN.personId, EVENTS[event]);
    parentPort?.postMessage(event);
  });
  // Has to be the worker's first message, since onAccount takes the first one for the address of
  // the services.
  parentPort?.postMessage(services.origin);
}

export interface Setting {
  folder: string;
  /** Another start on the same files. */
  start: (connection?: 'online' | 'offline' | 'in bursts', onChange?: () => void) => Computer;
  /**
   * Resolves at the next message from the worker, whichever event it names. Wait for one event
   * before sending another, or both would resolve at the first answer.
   */
  happens: (event: keyof typeof EVENTS) => Promise<unknown>;
}

/** A line on which nothing ever comes back. */
const silence: typeof fetch = () => new Promise(() => {});

const BURST_EVERY_MS = 50;

/** A line that gives all answers of a while in the same moment. */
function inBursts(line: typeof fetch): typeof fetch {
  // Shared by all requests on this line: whoever finds it set waits for the same moment as the
  // others.
  let next: Promise<void> | undefined;
  return async (input, init) => {
    const answer = await line(input, init);
    // Reads the body to its end before the wait, so that nothing is left to transfer afterwards. A
    // null body stays null, because a status such as 204 allows no other.
    const whole = new Response(answer.body && (await answer.arrayBuffer()), answer);
    // The first answer to arrive opens a burst. Answers at 0, 20 and 45 ms all come out at 50; one
    // at 60 finds next cleared and opens another, which ends at 110.
    next ??= pause(BURST_EVERY_MS).then(() => {
      next = undefined;
    });
    await next;
    return whole;
  };
}

export async function onAccount<Result>(
  sizes: Sizes,
  work: (setting: Setting) => Promise<Result>,
): Promise<Result> {
  const services = new Worker(new URL(import.meta.url), { workerData: sizes });
  // Rejects if the worker fails while it starts, and at that point there is no folder yet to
  // remove.
  const [origin] = await once(services, 'message');
  // Expects a string or a URL, since String() makes no address of a Request object.
  const online: typeof fetch = (input, init) => fetch(standInAddress(String(input), origin), init);
  const lines = { online, offline: silence, 'in bursts': inBursts(online) };
  const folder = mkdtempSync(join(tmpdir(), 'noriva-bench-'));
  const start: Setting['start'] = (connection = 'online', onChange) =>
    startComputer({
      folder,
      now: Date.now,
      fetch: lines[connection],
      ...(onChange && { onChange }),
    });
  function happens(event: keyof typeof EVENTS) {
    services.postMessage(event);
    return once(services, 'message');
  }
  try {
    // The await matters: without it the finally block would stop the services and remove the
    // folder while the work still runs.
    return await work({ folder, start, happens });
  } finally {
    await services.terminate();
    rmSync(folder, { recursive: true });
  }
}

export async function using<Result>(
  computer: Computer,
  work: (computer: Computer) => Promise<Result>,
): Promise<Result> {
  // Both are opened before the work begins, so that work which takes times does not count their
  // opening.
  await Promise.all([computer.store(), computer.outbox()]);
  try {
    return await work(computer);
  } finally {
    // Also after a failure, so that the computer has let go of its files before onAccount removes
    // their folder.
    await computer.quit();
  }
}
