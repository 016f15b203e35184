import type { Page } from 'playwright-core';
import { accountOf, mainWindow, signIn } from '../e2e/person.ts';
import { type RunningApplication, startApplication } from '../standins/desktop/driver/driver.ts';
import { large } from '../standins/services/accounts/large.ts';
import { startServices } from '../standins/services/services.ts';
import type { Benchmark } from './benchmark.ts';
import { median, SCRIPT_MS, scriptOfRounds } from './page-work.ts';

const THREADS = 5000;
const EVENTS = 30;
const CHANGES = 6;
const SYNC_MS = 600_000;

interface Busy {
  application: RunningApplication;
  window: Page;
}

/** Tells the page one piece of news; each number another. */
type News = (number: number) => Promise<unknown>;

/** What runs on this computer and how the agents stand, in turn: the core tells both many times a second. */
async function statusNews({ application, window }: Busy): Promise<News> {
  const { core, agents } = await window.evaluate(async () => {
    const { noriva } = globalThis.window;
    return { core: await noriva.core.getStatus(), agents: await noriva.agents.getStatus() };
  });
  const tell = (channel: string, value: unknown) =>
    application.control('tellPage', window.url(), channel, value);
  return (number) => {
    if (number % 2 === 0) return tell('coreChanged', { ...core, turnsRunning: number });
    const seen = { lastSeenAt: new Date(number).toISOString(), online: number % 4 === 1 };
    return tell('agentsChanged', {
      ...agents,
      devices: agents.devices.map((device) => ({ ...device, ...seen })),
    });
  };
}

/** A thread from far down comes to the top, so that all of them are put in order anew. */
async function orderNews({ application, window }: Busy): Promise<News> {
  const ids = await window.evaluate(
    async (count) =>
      (await globalThis.window.noriva.library.listSessions('chat')).slice(-count).map(({ id }) => id),
    EVENTS,
  );
  return (number) => {
    const rows = { [ids[number] ?? '']: { place: Date.now() } };
    return application.control('tellPage', window.url(), 'threadOrderChanged', { sections: [], rows });
  };
}

/** One thread changes in the library, so that the page reads all of them again. */
async function threadNews({ window }: Busy): Promise<News> {
  const id = (await firstThread(window).getAttribute('data-thread')) ?? '';
  return (number) =>
    window.evaluate(
      async ([id, title]) => {
        await globalThis.window.noriva.library.renameSession(id, title);
        const row = document.querySelector(`[data-thread="${id}"]`);
        while (!row?.textContent.includes(title)) await new Promise((later) => setTimeout(later, 100));
      },
      [id, `Renamed ${number}`] as const,
    );
}

function firstThread(window: Page) {
  return window.locator('[data-group="threads"] + * [data-thread]').first();
}

/** Sixty frames a second leave each event a frame of its own. It counts as the usual one of its kind. */
async function frameOf({ window }: Busy, act: News, count = EVENTS): Promise<number> {
  const frames = await scriptOfRounds(window, count, (measure, number) => measure(() => act(number)));
  return (
    Math.max(...[0, 1].map((kind) => median(frames.filter((_, number) => number % 2 === kind)))) / SCRIPT_MS
  );
}

async function duringDrag(busy: Busy): Promise<number> {
  const { window } = busy;
  const tell = await statusNews(busy);
  const row = firstThread(window);
  await row.hover();
  const { x = 0, y = 0 } = (await row.boundingBox()) ?? {};
  await window.mouse.down();
  const frame = await frameOf(busy, (number) =>
    Promise.all([tell(number), window.mouse.move(x + 80, y + 40 + 5 * number)]),
  );
  if (!(await window.locator('[data-drag-source]').count())) throw new Error('Nothing was dragged.');
  await window.keyboard.press('Escape');
  await window.mouse.up();
  return frame;
}

/** Carrying the list to the page is most of it, and here that is the stand-in's work: so it is the measure. */
async function afterThreadChange(busy: Busy): Promise<number> {
  const read = () => busy.window.evaluate(() => window.noriva.library.listSessions('chat').then(() => {}));
  const bare = await frameOf(busy, read, CHANGES);
  return (await frameOf(busy, await threadNews(busy), CHANGES)) / bare;
}

async function measureAll() {
  const account = large(Date.now(), { sessions: THREADS, chats: THREADS, todos: 0, files: 0 });
  // The sidebar reads no log, but a chat is listed only once the core has.
  const { events } = account.records;
  for (const [id, log] of Object.entries(events)) events[id] = [...log.slice(0, 1), ...log.slice(-1)];
  const services = await startServices({ account });
  const application = await startApplication({ services: services.origin, platform: 'darwin' });
  try {
    const window = await mainWindow(application);
    await signIn(window);
    await accountOf(window).waitFor();
    const more = window.getByRole('button', { name: /^Show 4,?990 more/ });
    await more.waitFor({ timeout: SYNC_MS });
    const busy = { application, window };
    const status = await frameOf(busy, await statusNews(busy));
    const drag = await duringDrag(busy);
    const order = await frameOf(busy, await orderNews(busy));
    await more.click();
    const expanded = await duringDrag(busy);
    return { status, drag, order, expanded, thread: await afterThreadChange(busy) };
  } finally {
    await application.stop();
    await services.stop();
  }
}

let measured: ReturnType<typeof measureAll> | undefined;

type Figure = keyof Awaited<ReturnType<typeof measureAll>>;

async function figureOf(figure: Figure): Promise<number> {
  measured ??= measureAll();
  return (await measured)[figure];
}

function script(what: string, figure: Figure): Benchmark {
  return {
    name: `the sidebar with ${THREADS} threads, ${what}: a frame's script, against ${SCRIPT_MS} ms`,
    limit: 1,
    run: () => figureOf(figure),
  };
}

export const benchmarks: Benchmark[] = [
  script('at a status event', 'status'),
  script('at a status event during a drag', 'drag'),
  script('the same with every thread listed', 'expanded'),
  script('when their order changes', 'order'),
  {
    name: `the sidebar with ${THREADS} threads, until a renamed one shows, against reading their list once`,
    run: () => figureOf('thread'),
  },
];
