/*
 * Measures a list of 5,000 to-dos in one run of the application: the slowest frame while it is
 * scrolled, while one to-do is ticked off and while one is dragged, and the longest task as 1,000
 * are completed together. Each action is a `Use`, which first prepares the page and then returns
 * only the part to be timed. `measureAll` runs them in a fixed order in one window, so what is
 * ticked off or moved stays that way for those that follow. The four benchmarks each pick their
 * figure from that shared run.
 */
import type { Locator, Page } from 'playwright-core';
import { mainWindow, signIn } from '../e2e/person.ts';
import { startApplication } from '../standins/desktop/driver/driver.ts';
import { large } from '../standins/services/accounts/large.ts';
import { startServices } from '../standins/services/services.ts';
import type { Benchmark } from './benchmark.ts';
import { SCRIPT_MS, until, untilAtRest, workOfFrames } from './page-work.ts';

const TODOS = 5000;
const AT_ONCE = 1000;
/** A press that waits longer than this feels stuck. */
const HOLD_MS = 50;
const SYNC_MS = 600_000;
const ROUNDS = 11;

/** Every fifth is a step of the one before it. Those to be completed together have a tag. */
function busyAccount() {
  const account = large(Date.now(), { sessions: 50, chats: 50, todos: TODOS, files: 0 });
  let tagged = 0;
  // `tagged++` is reached only for an open to-do at an even place, so it counts candidates alone:
  // the first 1,000 of them get "Launch" and everything else "Later". Place 4 becomes a step of
  // place 3, place 9 of place 8. A parent's own place never ends in 4 or 9, so steps don't nest.
  account.records.todos = account.records.todos.map((todo, place, all) => ({
    ...todo,
    payload: {
      ...todo.payload,
      tags: todo.state === 'open' && place % 2 === 0 && tagged++ < AT_ONCE ? ['Launch'] : ['Later'],
    },
    metadata: { ...todo.metadata, parent: place % 5 === 4 ? all[place - 1]?.id : undefined },
  }));
  return account;
}

async function measureAll() {
  const services = await startServices({ account: busyAccount() });
  const application = await startApplication({ services: services.origin, platform: 'darwin' });
  try {
    const window = await mainWindow(application);
    await signIn(window);
    await window.getByRole('navigation').getByRole('button', { name: 'To Do' }).first().click();
    const rows = window.getByRole('grid', { name: 'To-dos' });
    await rows.getByRole('row').nth(5).waitFor({ timeout: SYNC_MS });
    await untilAtRest(window);
    const list = { window, rows };
    const scroll = await worstFrame(list, scrolling);
    // Once for to-dos without steps and once for those with them; the slower kind is the figure.
    // Every round ticks off another to-do, because the one before has left the list.
    const tick = Math.max(await worstFrame(list, ticking(false)), await worstFrame(list, ticking(true)));
    await window.getByRole('button', { name: 'Sort' }).click();
    await window.getByRole('menu').getByText('Group by date added').click();
    const drag = await worstFrame(list, dragging);
    // Prepared here but measured below, so that the clearing up comes after the filtering and
    // selecting and directly before the click. It runs once and not in rounds, since the thousand
    // are done after the first time.
    const complete = await completingMany(list);
    await clearUp(window);
    const { longestTask: together } = await workOfFrames(window, complete);
    return { scroll, tick, drag, together };
  } finally {
    await application.stop();
    await services.stop();
  }
}

/** What the rounds before have left behind would be cleared up in the middle of this one. */
async function clearUp(window: Page) {
  const inspector = await window.context().newCDPSession(window);
  await inspector.send('HeapProfiler.collectGarbage');
  await inspector.detach();
}

interface List {
  window: Page;
  rows: Locator;
}

/**
 * Makes everything ready, and answers what is to be measured. That looks for nothing: finding things by their roles is
 * script of the page, too, and more than its own.
 */
type Use = (list: List) => Promise<() => Promise<unknown>>;

/** Of each round, and of those the best: others slow some, and in the first the browser compiles what it runs. */
async function worstFrame(list: List, use: Use): Promise<number> {
  const worst: number[] = [];
  while (worst.length < ROUNDS) {
    await toTop(list);
    // The argument is awaited first, so all that `use` prepares is over before the measuring
    // begins.
    const { script } = await workOfFrames(list.window, await use(list));
    worst.push(Math.max(...script));
  }
  return Math.min(...worst);
}

async function toTop({ window, rows }: List) {
  await rows.evaluate((own) => own.scrollTo(0, 0));
  // The scroll event goes out with the next frame, and what the list draws in answer to it may
  // take one more.
  await nextFrame(window);
  await nextFrame(window);
}

const scrolling: Use = async ({ window, rows }) => {
  await rows.hover();
  return async () => {
    for (let turn = 0; turn < 30; turn++) {
      await window.mouse.wheel(0, 700);
      await nextFrame(window);
    }
  };
};

/** Until the list shows what came of it. A to-do takes its steps along, and all others are grouped anew. */
function ticking(hasSteps: boolean): Use {
  return async ({ window, rows }) => {
    const fold = window.getByRole('button', { name: 'Show subtasks' });
    const row = rows.getByRole('row').filter(hasSteps ? { has: fold } : { hasNot: fold });
    const circle = row.getByRole('button', { name: /^Mark/ }).first();
    await circle.scrollIntoViewIfNeeded();
    // Read only after the scrolling into view, which would make earlier coordinates wrong.
    const { x, y } = await middleOf(circle);
    const id = await circle.evaluate((own) => own.closest('[data-row-id]')?.getAttribute('data-row-id'));
    return async () => {
      await window.mouse.click(x, y);
      // Waits for this very row by its id, since another row may by then stand in the same place.
      await until(window, `!document.querySelector('[data-row-id="${id}"]')`);
    };
  };
}

/** To another place, and there dropped. */
const dragging: Use = async ({ window, rows }) => {
  const { x, y } = await middleOf(rows.getByRole('row').nth(2));
  return async () => {
    await window.mouse.move(x, y);
    await window.mouse.down();
    for (let step = 1; step <= 20; step++) {
      await window.mouse.move(x, y + 15 * step);
      await nextFrame(window);
    }
    // Makes sure that a drag has really begun. Without it, the wait after the drop would be met at
    // once even if nothing had moved.
    await until(window, `document.querySelector('[data-dragged]')`);
    await window.mouse.up();
    await until(window, `!document.querySelector('[data-dragged]')`);
  };
};

const completingMany: Use = async ({ window, rows }) => {
  await window.getByRole('group', { name: 'Filter to-dos' }).getByRole('button', { name: 'Launch' }).click();
  await rows.getByRole('row').first().click();
  // Meta is the key for selecting all because the application is started as on `darwin`.
  await window.keyboard.press('Meta+a');
  const { x, y } = await middleOf(window.getByRole('toolbar').getByRole('button', { name: 'Mark as done' }));
  return async () => {
    await window.mouse.click(x, y);
    // Four digits in a row are needed, so "Done · 1000" ends the wait and "Done · 999" doesn't.
    // The backslash is doubled because the expression travels to the page as a string.
    await until(
      window,
      `[...document.querySelectorAll('[role="status"]')].some((each) => /^Done · \\d{4}/.test(each.textContent))`,
    );
  };
};

async function middleOf(element: Locator) {
  // An element 40 wide at x = 100 gives 120. One without a box gives 0, 0.
  const { x, y, width, height } = (await element.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  return { x: x + width / 2, y: y + height / 2 };
}

function nextFrame(window: Page): Promise<void> {
  // The callback runs before the frame is painted; the timeout inside it puts the answer off until
  // that frame's own work is done.
  return window.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve))));
}

let measured: ReturnType<typeof measureAll> | undefined;

type Figure = keyof Awaited<ReturnType<typeof measureAll>>;

async function figureOf(figure: Figure): Promise<number> {
  measured ??= measureAll();
  return (await measured)[figure];
}

function script(what: string, figure: Figure): Benchmark {
  return {
    name: `${TODOS} to-dos, ${what}: milliseconds of script in the slowest frame`,
    limit: SCRIPT_MS,
    run: () => figureOf(figure),
  };
}

export const benchmarks: Benchmark[] = [
  script('scrolled', 'scroll'),
  script('one of them ticked off', 'tick'),
  script('one of them dragged', 'drag'),
  {
    name: `${AT_ONCE} of ${TODOS} to-dos completed together: milliseconds for which the page is held at most`,
    limit: HOLD_MS,
    run: () => figureOf('together'),
  },
];
