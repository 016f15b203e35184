/** What the rest of the application feels of an agent that writes in the thread on screen, and of a running meeting. */
import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { once } from '../e2e/agents/example-project.ts';
import { signedInWindow } from '../e2e/person.ts';
import { listOf } from '../main/base/values/stored-values.ts';
import type { SessionEvent } from '../main/conversation/events/session-event.ts';
import { turnMetadata } from '../main/conversation/events/session-event.ts';
import { startApplication } from '../standins/desktop/driver/driver.ts';
import { addAgentThread } from '../standins/services/accounts/agent-threads.ts';
import { createDiary } from '../standins/services/accounts/diary.ts';
import { createLibrary, eventAt } from '../standins/services/accounts/library.ts';
import { mikaHerself } from '../standins/services/accounts/mika.ts';
import { namedId } from '../standins/services/accounts/named-id.ts';
import { words } from '../standins/services/back-end/sessions/events.ts';
import { type Services, startServices } from '../standins/services/services.ts';
import type { Benchmark } from './benchmark.ts';
import { untilCoreRests } from './core-work.ts';
import { median } from './page-work.ts';

const PERSON = 'user_mika';
/**
 * Opened before the measuring, besides the thread that is written in: numbers 1 to 30, with number
 * 0 on screen.
 */
const THREADS = 30;
const TURNS = 100;
const STEPS = 10;
/**
 * Both the length of one watch and the rest between the meeting and the agent. It holds about 80
 * words at one every 100 ms, or 26 lines at one every 300 ms.
 */
const WATCHED_MS = 8_000;
const WORD_EVERY_MS = 100;
const WORDS_A_STEP = 5;
const LINE_EVERY_MS = 300;
const ASKED_EVERY_MS = 50;
const DAY = 24 * 3_600_000;

/**
 * The name is also what namedId makes a thread's id from, so seeding, writing and opening all have
 * to go through this function.
 */
const threadName = (number: number) => `Harbour ${number}`;
const WRITING = threadName(0);

/** All on this computer, where each has a thread in its agent's own application too. The last turn of one runs. */
function addThreads(services: Services, deviceId: string): void {
  services.visit(PERSON, ({ account, now, stamp }) => {
    // Uses the running account as the library's records, so that the threads land in the account
    // that the services already serve.
    const library = { ...createLibrary(mikaHerself(), createDiary(now)), records: account };
    for (let number = 0; number <= THREADS; number++) {
      const name = threadName(number);
      addAgentThread(library, {
        name,
        title: name,
        startedAt: now - (number === 0 ? 1 : 2) * DAY,
        agent: { provider: 'claude', deviceId, providerThreadId: name },
        turns: Array.from({ length: TURNS }, (_, place) => ({
          after: 2 * place,
          minutes: 1,
          you: `Please mend check ${place}.`,
          did: Array.from({ length: STEPS }, (__, step) => ({
            toolKind: 'execute',
            title: `Ran check ${step} of the tables`,
            content: [{ terminal: { tail: 'All tides are in order.\n'.repeat(20) } }],
          })),
          made:
            place % 3 === 0
              ? [{ path: `out/${place}.md`, mime: 'text/markdown', content: '# Tides' }]
              : undefined,
          reply: 'The check failed on an empty list. It reads the list first now.',
          facts:
            number === 0 && place === TURNS - 1 ? { status: 'running', finishedAt: undefined } : undefined,
        })),
      });
    }
    // Takes the last 31 rows for the threads just added, so nothing else may add sessions in
    // between. Their new stamps mark them as changed.
    for (const session of account.sessions.slice(-THREADS - 1))
      Object.assign(session, { updateTime: stamp() });
  });
}

/** The application is told of it as of any change. */
function writeWord(services: Services): void {
  services.visit(PERSON, ({ account, stamp }) => {
    const log = account.events[namedId(WRITING)] ?? [];
    // Replaces the last event, which is the running turn's reply, and leaves the others as they
    // are. With an empty log nothing is written.
    account.events[namedId(WRITING)] = log.map((event, place) =>
      place === log.length - 1 ? withWord(event, stamp()) : event,
    );
  });
}

function withWord(event: SessionEvent, updateTime: string): SessionEvent {
  const task = turnMetadata(event);
  // The turn needs a version already, since a missing one would make this NaN. stepAt reads the
  // same number, so the version decides both the order and when a step comes.
  const version = Number(task?.version) + 1;
  // The copy through JSON drops the static type, so that the text can be read directly. It relies
  // on the first part being text.
  const said = `${JSON.parse(JSON.stringify(event.content)).parts[0].text} word`;
  return {
    ...event,
    updateTime,
    content: words(said, 'model'),
    customMetadata: {
      ...event.customMetadata,
      agentTurn: { ...task, version, items: [...listOf(task?.items), ...stepAt(version)] },
    },
  };
}

/** Each is of another kind than the one before. */
function stepAt(version: number): object[] {
  // Version 4 adds nothing, 5 adds a 'read', 10 a 'search' and 15 a 'read' again. With the version
  // in its id, no step takes the place of an earlier one.
  if (version % WORDS_A_STEP > 0) return [];
  const toolKind = version % (2 * WORDS_A_STEP) > 0 ? 'read' : 'search';
  const tool = { toolKind, title: 'Looked at the tables', content: [] };
  return [{ id: `step ${version}`, type: 'tool', status: 'pending', tool }];
}

/** As another computer of the account brings it, which takes notes of a meeting. */
function sayLine(services: Services): void {
  services.visit(PERSON, ({ account, now, stamp }) => {
    const meeting = account.sessions.find(({ sessionType }) => sessionType === 'recording');
    // Without a meeting there would be nothing to say a line in, and the measurement would pass
    // for one at rest.
    if (!meeting) throw new Error('The account has no meeting.');
    const updateTime = stamp();
    const line = eventAt(updateTime, now, {
      author: 'Speaker 1',
      content: 'The tide comes at nine.',
      updateTime,
    });
    account.events[meeting.id] = [...(account.events[meeting.id] ?? []), line];
    // Compares by identity, which works because meeting was found in this very array, before it is
    // replaced.
    account.sessions = account.sessions.map((each) => (each === meeting ? { ...each, updateTime } : each));
  });
}

/** The usual time, in milliseconds, that a page waits for a trifle while something goes on. */
async function trifle(window: Page, everyMs = WATCHED_MS, happen = () => {}): Promise<number> {
  // With the defaults the timer is as long as the watch and does nothing, which gives the time at
  // rest.
  const happening = setInterval(happen, everyMs);
  try {
    // The function runs in the page, where this module's constants don't exist, so length and pace
    // go along as an argument.
    return median(
      await window.evaluate(
        async ({ length, pace }) => {
          const times: number[] = [];
          const end = performance.now() + length;
          while (performance.now() < end) {
            // Times one question to the application and its answer. The pause after it is left
            // out, and the next question waits for this one, so a slow answer means fewer samples
            // and no queue.
            const begun = performance.now();
            await globalThis.window.noriva.window.getState();
            times.push(performance.now() - begun);
            await new Promise((resolve) => setTimeout(resolve, pace));
          }
          return times;
        },
        { length: WATCHED_MS, pace: ASKED_EVERY_MS },
      ),
    );
  } finally {
    // Also when the page fails, or words and lines would go on into services that are being
    // stopped.
    clearInterval(happening);
  }
}

async function measureAll() {
  const services = await startServices();
  const application = await startApplication({ services: services.origin, platform: 'darwin' });
  try {
    const window = await signedInWindow(application);
    const computer = () => window.evaluate(() => globalThis.window.noriva.agents.getStatus());
    // The threads have to carry this computer's own id, which is asked of the signed-in page, so
    // they can't be there from the start.
    addThreads(services, await once(async () => (await computer()).thisMacId));
    // Exact, because "Harbour 1" would otherwise match "Harbour 10" as well.
    const thread = (number: number) =>
      window.getByRole('navigation').getByText(threadName(number), { exact: true }).first();
    await thread(0).waitFor();
    await window.evaluate(
      async (ids) => {
        // One after the other, so that each thread's history has been asked for before the next is
        // opened.
        for (const id of ids) {
          await globalThis.window.noriva.agents.getConversation(id);
          await globalThis.window.noriva.agents.refreshHistory(id);
        }
      },
      Array.from({ length: THREADS }, (_, place) => namedId(threadName(place + 1))),
    );
    await thread(0).click();
    await window.getByText(`Please mend check ${TURNS - 1}.`).waitFor();
    await untilCoreRests(application);

    // Measured first, while no line or word has come in yet; the other two are divided by it.
    const idle = await trifle(window);
    const meeting = await trifle(window, LINE_EVERY_MS, () => sayLine(services));
    // Lets the work that the meeting's last lines caused run out, so that it counts neither in the
    // agent's times nor among the requests.
    await pause(WATCHED_MS);
    let requests = 0;
    services.disturbEach(() => {
      requests += 1;
      return undefined;
    });
    const agent = await trifle(window, WORD_EVERY_MS, () => writeWord(services));
    return { idle, meeting, agent, requests };
  } finally {
    await application.stop();
    await services.stop();
  }
}

let measuring: ReturnType<typeof measureAll> | undefined;
function measured() {
  // Keeps the promise and not its result, so that benchmarks which ask while it still runs share
  // one run. A failed run is kept as well and fails them all.
  measuring ??= measureAll();
  return measuring;
}

export const benchmarks: Benchmark[] = [
  {
    name: `a page's trifle while an agent writes in the thread on screen, after ${THREADS} others were opened, against the same at rest`,
    limit: 3,
    // With 2 ms at rest and 5 ms beside the agent this gives 2.5, against a limit of 3.
    run: () => measured().then(({ agent, idle }) => agent / idle),
  },
  {
    name: "the same while a meeting's lines come in",
    limit: 3,
    run: () => measured().then(({ meeting, idle }) => meeting / idle),
  },
  {
    name: `requests in ${WATCHED_MS / 1000} s of watching an agent write`,
    limit: 10,
    // Some 80 words are written in that time, so one request for each word would go far beyond 10.
    run: () => measured().then(({ requests }) => requests),
  },
];
