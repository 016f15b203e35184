import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { buildGallery } from '../e2e/kit/built-gallery.ts';
import type { Benchmark } from './benchmark.ts';
import { FRAME_MS, median, paceDuring } from './page-work.ts';

/** What a person takes for at once. */
const FIRST_SCREEN_MS = 300;
const ROUNDS = 5;

interface Example {
  name: string;
  content: string;
  /** An element that is there as soon as something can be read. */
  shown: string;
}

function repeated<Row>(count: number, write: (row: number) => Row): Row[] {
  return Array.from({ length: count }, (_, row) => write(row));
}

function linesOfCode(count: number): string {
  const lines = readFileSync('main/library/library.ts', 'utf8').split('\n');
  return repeated(count, (row) => lines[row % lines.length] ?? '').join('\n');
}

const CODE: Example = { name: 'library.ts', content: linesOfCode(5000), shown: '[data-line]' };
const JSON_DOCUMENT: Example = {
  name: 'bookings.json',
  content: JSON.stringify(
    repeated(48_000, (row) => ({
      id: row,
      boat: 'Cormoran',
      berth: `A${row % 90}`,
      nights: row % 9,
      price: { amount: 48, currency: 'EUR' },
    })),
  ),
  shown: '[aria-expanded]',
};
const TABLE: Example = {
  name: 'bookings.csv',
  content: `id,boat,berth,nights\n${repeated(200_000, (row) => `${row},"Mary, Mary",A${row % 90},${row % 9}`).join('\n')}`,
  shown: 'td',
};

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  ts: number;
  tdur?: number;
  args?: { name?: string };
}

const TASK = 'ThreadControllerImpl::RunTask';
const PAGE_THREAD = 'CrRendererMain';
const OTHER_THREAD = 'DedicatedWorker thread';

/** The tasks of each thread until an element has been drawn, in milliseconds that no other program had. */
async function tasksUntil(browser: Browser, page: Page, element: string, act: () => Promise<unknown>) {
  await browser.startTracing(page, { categories: ['toplevel', 'blink.user_timing', '__metadata'] });
  // The page looks for itself: the driver's questions would be work for it.
  const drawn = page.evaluate(async (selector) => {
    performance.mark('begins');
    while (!document.querySelector(selector)) await new Promise(requestAnimationFrame);
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    performance.mark('ends');
  }, element);
  await act();
  await drawn;
  const { traceEvents }: { traceEvents: TraceEvent[] } = JSON.parse(String(await browser.stopTracing()));
  const mark = (name: string) => traceEvents.find((event) => event.name === name);
  const [begins, ends] = [mark('begins'), mark('ends')];
  const own = traceEvents.filter(({ pid }) => pid === begins?.pid);
  return (thread: string) => {
    const ids = own
      .filter(({ name, args }) => name === 'thread_name' && args?.name === thread)
      .map(({ tid }) => tid);
    return own
      .filter(
        ({ name, tid, ts }) =>
          name === TASK && ids.includes(tid) && ts > (begins?.ts ?? 0) && ts < (ends?.ts ?? 0),
      )
      .map(({ tdur = 0 }) => tdur / 1000);
  };
}

const sum = (times: readonly number[]) => times.reduce((total, time) => total + time, 0);

interface Opening {
  browser: Browser;
  page: Page;
  open: () => Promise<void>;
}

/** The usual result of some windows. The file comes from the disk: the driver's own would be work for the page. */
async function opening(
  { name, content }: Example,
  measure: (opening: Opening) => Promise<number>,
): Promise<number> {
  const folder = mkdtempSync(join(tmpdir(), 'noriva-viewers-'));
  const path = join(folder, name);
  writeFileSync(path, content);
  const gallery = await buildGallery();
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const page = await gallery.look('any-file');
    const open = () => page.getByLabel('A file').setInputFiles(path);
    let time = Number.NaN;
    const slower = await paceDuring(page, async () => {
      time = await measure({ browser: gallery.browser, page, open });
    });
    times.push(time / slower);
    await page.close();
  }
  await gallery.close();
  rmSync(folder, { recursive: true });
  return median(times);
}

function firstScreen(example: Example, threads: readonly string[]): () => Promise<number> {
  return () =>
    opening(example, async ({ browser, page, open }) => {
      const tasks = await tasksUntil(browser, page, example.shown, open);
      const reading = await tasksUntil(browser, page, 'html[data-read]', () => page.evaluate(readAgain));
      return (sum(threads.flatMap(tasks)) - sum(reading(PAGE_THREAD))) / FIRST_SCREEN_MS;
    });
}

/** The least that a page can do with the file: what that takes is the browser's, and on a busy machine most of it. */
async function readAgain() {
  const [file] = document.querySelector<HTMLInputElement>('input[type="file"]')?.files ?? [];
  if (file) await (await fetch(URL.createObjectURL(file))).arrayBuffer();
  document.documentElement.dataset.read = 'true';
}

function longestHoldOfColouring(): Promise<number> {
  return opening(CODE, async ({ browser, page, open }) => {
    await open();
    await page.locator(CODE.shown).first().waitFor();
    const tasks = await tasksUntil(browser, page, '[data-line] [style]', async () => {});
    return Math.max(...tasks(PAGE_THREAD)) / FRAME_MS;
  });
}

export const benchmarks: Benchmark[] = [
  {
    name: '5,000 lines of code until they can be read, beyond the bare reading of the file, against 300 ms',
    limit: 1,
    // Their colours come later.
    run: firstScreen(CODE, [PAGE_THREAD]),
  },
  {
    name: '5 MiB of JSON until its tree can be read, beyond the bare reading, against 300 ms',
    limit: 1,
    run: firstScreen(JSON_DOCUMENT, [PAGE_THREAD]),
  },
  {
    name: '200,000 rows of CSV until the first can be read, beyond the bare reading, against 300 ms',
    limit: 1,
    run: firstScreen(TABLE, [PAGE_THREAD, OTHER_THREAD]),
  },
  {
    name: 'the longest that colouring 5,000 lines holds the page, against one frame',
    limit: 1,
    run: longestHoldOfColouring,
  },
];
