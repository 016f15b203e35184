/*
 * Measures what one more step of a running turn costs the page, in a thread of 3 turns and in one
 * of 300. Both threads belong to one account and one application, and the page goes back and forth
 * between them. On each visit it opens a thread, sets a watcher, has the services push a frame and
 * waits until the new row is drawn. Steps are numbered on across visits, since a thread keeps
 * those it was given before. The benchmarks share one run and divide its medians.
 */
import { setTimeout } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { signedInWindow } from '../e2e/person.ts';
import type { TurnFrame } from '../main/conversation/events/turn-frames.ts';
import type { ToolCall } from '../main/conversation/events/turn-item.ts';
import { startApplication } from '../standins/desktop/driver/driver.ts';
import type { Account } from '../standins/services/accounts/account.ts';
import { addAgentThread, toItem } from '../standins/services/accounts/agent-threads.ts';
import { createDiary } from '../standins/services/accounts/diary.ts';
import { createLibrary, type Library } from '../standins/services/accounts/library.ts';
import { addSettings } from '../standins/services/accounts/mika/settings.ts';
import { mikaHerself } from '../standins/services/accounts/mika.ts';
import { namedId } from '../standins/services/accounts/named-id.ts';
import { type Services, startServices } from '../standins/services/services.ts';
import type { Benchmark } from './benchmark.ts';
import { median, SCRIPT_MS, scriptOfRounds } from './page-work.ts';

const [FEW, MANY] = [3, 300];
const STEPS = 100;
/** Every so many steps, one changes a file. */
const EDIT_EVERY = 10;
/** The two threads take turns, so that a machine that gets busier meanwhile slows both. */
const VISITS = 3;
/**
 * Cut from the start of each visit, which leaves 3 times 20 rounds for each thread.
 */
const WARM_UP = 5;
const ROUNDS = 20;
const LOOK_AGAIN_MS = 100;
const DAY = 24 * 3_600_000;
const FOLDER = { id: 'folder', label: 'tide-tables' };

const isEdit = (number: number) => number % EDIT_EVERY === 0;

function step(number: number): ToolCall {
  if (!isEdit(number)) return { toolKind: 'execute', title: `Ran check ${number} of the tables` };
  const path = `src/part-${number}.ts`;
  // The counts go with the text: one line taken out, one put in.
  const diff = {
    path,
    diff: '@@ -1 +1 @@\n-const list = [];\n+const list = read();\n',
    added: 1,
    removed: 1,
  };
  return { toolKind: 'edit', title: `Edited ${path}`, locations: [path], folder: '', content: [{ diff }] };
}

/** Its last turn runs still. */
function addThread(library: Library, turns: number) {
  // takeStep makes the conversation's id from this same name, so the two have to be changed
  // together.
  const name = `${turns} turns`;
  const steps = Array.from({ length: STEPS }, (_, number) => step(number));
  const reply = 'The check failed on an empty list. It reads the list first now.';
  addAgentThread(library, {
    name,
    title: name,
    startedAt: library.diary.now - DAY,
    agent: { provider: 'claude', deviceId: 'device', workspace: FOLDER },
    turns: Array.from({ length: turns }, (_, place) => ({
      after: 2 * place,
      minutes: 1,
      you: `Please mend check ${place}.`,
      did: steps,
      reply,
      facts: place === turns - 1 ? { status: 'running', finishedAt: undefined } : undefined,
    })),
  });
}

function accountWithThreads(): Account {
  const library = createLibrary(mikaHerself(), createDiary(Date.now()));
  addSettings(library);
  // The threads name this device and this folder, so the account lists a computer that has both.
  library.records.computers = [{ deviceId: 'device', name: 'The Mac', online: true, workspaces: [FOLDER] }];
  for (const turns of [FEW, MANY]) addThread(library, turns);
  return { person: library.owner, records: library.records, contents: library.contents };
}

/** Looking for the new row by its words would cost the page more than drawing it. */
function watchForRow(window: Page) {
  // The promise sits inside an object because evaluateHandle would wait for a bare one, and the
  // watcher has to be handed back before the row exists.
  return window.evaluateHandle(() => ({
    drawn: new Promise<void>((resolve) => {
      const watcher = new MutationObserver((changes) => {
        const added = changes.flatMap(({ addedNodes }) => [...addedNodes]);
        // Matches the two titles that step() can give. Only added nodes are looked at, so rows
        // that are already there don't count.
        if (!added.some(({ textContent }) => /Ran check|Edited/.test(textContent ?? ''))) return;
        watcher.disconnect();
        resolve();
      });
      watcher.observe(document.body, { childList: true, subtree: true });
    }),
  }));
}

/** As the back end tells of it while a turn runs. */
function takeStep({ chat }: Services, turns: number, round: number) {
  // The turn has steps 0 to 99 already, so new ones start at 100. On the second visit, 25 rounds
  // are taken: its round 3 arrives as 28 and gives step 128 in version 30.
  const number = STEPS + round;
  const frame: TurnFrame = {
    conversationId: namedId(`${turns} turns`),
    taskId: namedId(`${turns} turns turn ${turns - 1}`),
    version: round + 2,
    items: [{ ...toItem(step(number), number) }],
  };
  chat.push('user_mika', { type: 'chatStreamChunk', event: 'desktop_agent', data: JSON.stringify(frame) });
}

async function scriptOfSteps(window: Page, services: Services, turns: number, visit: number) {
  const taken = visit * (WARM_UP + ROUNDS);
  await window.getByRole('navigation').getByText(`${turns} turns`, { exact: true }).click();
  // The first message is drawn last.
  await window.getByText('Please mend check 0.').waitFor({ state: 'attached' });
  // A frame that nobody hears is never sent again.
  while (services.chat.connections('user_mika') === 0) await setTimeout(LOOK_AGAIN_MS);
  const times = await scriptOfRounds(window, WARM_UP + ROUNDS, async (measure, round) => {
    // Set before the frame goes out, or the row could be drawn with nobody watching. It also stays
    // outside the function that is measured.
    const row = await watchForRow(window);
    const change = () => {
      takeStep(services, turns, taken + round);
      return row.evaluate(({ drawn }) => drawn);
    };
    await measure(change);
  });
  // The warm-up is cut off after the map, because whether a round was an edit is worked out from
  // its place among all rounds.
  return times.map((time, round) => ({ turns, time, edits: isEdit(STEPS + taken + round) })).slice(WARM_UP);
}

async function measure() {
  const services = await startServices({ account: accountWithThreads() });
  const application = await startApplication({ services: services.origin });
  try {
    const window = await signedInWindow(application);
    // A running turn shimmers in every frame, also in those in which its step is only waited for.
    await window.emulateMedia({ reducedMotion: 'reduce' });
    const steps: Awaited<ReturnType<typeof scriptOfSteps>> = [];
    for (let visit = 0; visit < VISITS; visit++)
      for (const turns of [FEW, MANY]) steps.push(...(await scriptOfSteps(window, services, turns, visit)));
    // Picks by the number of turns, which each time carries along, since the visits to both
    // threads end up in one list.
    const among = (count: number) => steps.filter(({ turns }) => turns === count);
    const usual = (some: typeof steps) => median(some.map(({ time }) => time));
    return {
      few: usual(among(FEW)),
      many: usual(among(MANY)),
      edit: usual(among(MANY).filter(({ edits }) => edits)),
    };
  } finally {
    await application.stop();
    await services.stop();
  }
}

let measuring: ReturnType<typeof measure> | undefined;
function measured() {
  measuring ??= measure();
  return measuring;
}

export const benchmarks: Benchmark[] = [
  {
    name: `a step of the running turn among ${MANY} turns of ${STEPS} steps, against one among ${FEW}`,
    limit: 2,
    // At 4 ms among 3 turns and 6 ms among 300 this gives 1.5, against a limit of 2.
    run: () => measured().then(({ few, many }) => many / few),
  },
  {
    name: `a step of the running turn among ${MANY} turns, against the time there is for script`,
    limit: 1,
    run: () => measured().then(({ many }) => many / SCRIPT_MS),
  },
  {
    name: 'the same for a step that changes a file, which the Changes column counts too',
    // Rests on fewer times than the others: two edits a visit, steps 110 and 120, then 130 and
    // 140, then 160 and 170.
    run: () => measured().then(({ edit }) => edit / SCRIPT_MS),
  },
];
