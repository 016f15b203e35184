import type { Browser, Locator, Page } from 'playwright-core';
import { buildGallery } from '../e2e/kit/built-gallery.ts';
import type { Benchmark } from './benchmark.ts';

/** What a person does with a list, given its rows and the field that filters them. */
type Use = (page: Page, rows: Locator, filter: Locator) => Promise<void>;

const ROUNDS = 7;

const scroll: Use = async (page, rows) => {
  await rows.hover();
  for (let turn = 0; turn < 30; turn++) {
    await page.mouse.wheel(0, 700);
    await nextFrame(page);
  }
};

const selectByRange: Use = async (page, rows) => {
  await rows.press('Home');
  await nextFrame(page);
  await rows.press('Shift+End');
};

const filterByWord: Use = async (page, _rows, filter) => {
  for (const letter of 'harbour') {
    await filter.press(letter);
    await nextFrame(page);
  }
  await filter.fill('');
};

function nextFrame(page: Page): Promise<void> {
  return page.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve))));
}

/** Of the worst frame in the middle one of some rounds, after one in which the browser compiles what it runs. */
async function scriptInAFrame(use: Use): Promise<number> {
  const gallery = await buildGallery();
  const page = await gallery.look('lists');
  const place = page.getByRole('region', { name: 'Ten thousand rows' });
  const rows = place.getByRole('listbox');
  const filter = place.getByRole('searchbox');

  const worst: number[] = [];
  for (let round = 0; round <= ROUNDS; round++) {
    const frames = await traced(gallery, page, () => use(page, rows, filter));
    if (round > 0) worst.push(Math.max(...frames));
  }
  await gallery.close();
  return worst.sort((one, other) => one - other)[Math.floor(ROUNDS / 2)] ?? Number.NaN;
}

interface TraceEvent {
  name: string;
  tid: number;
  /** Microseconds on the clock of the thread, which stands still while other programs run. */
  tts?: number;
  tdur?: number;
}

const SCRIPT = 'FunctionCall';
const LAYOUT = ['Layout', 'UpdateLayoutTree'];
const FRAME_END = 'Layerize';

/** Milliseconds of script in each frame. Layout that a script asked for is the frame's, as developer tools count it. */
async function traced(
  { browser }: { browser: Browser },
  page: Page,
  act: () => Promise<void>,
): Promise<number[]> {
  await browser.startTracing(page, { categories: ['devtools.timeline'] });
  await act();
  await nextFrame(page);
  const { traceEvents }: { traceEvents: TraceEvent[] } = JSON.parse(String(await browser.stopTracing()));
  const frames = [0];
  let scriptEnd = 0;
  for (const { name, tts = 0, tdur = 0 } of mainThread(traceEvents)) {
    const isInScript = tts < scriptEnd;
    if (name === FRAME_END) frames.push(0);
    else if (name === SCRIPT && !isInScript) {
      scriptEnd = tts + tdur;
      frames.push((frames.pop() ?? 0) + tdur / 1000);
    } else if (LAYOUT.includes(name) && isInScript) frames.push((frames.pop() ?? 0) - tdur / 1000);
  }
  return frames;
}

function mainThread(events: readonly TraceEvent[]): TraceEvent[] {
  const thread = events.find(({ name }) => name === FRAME_END)?.tid;
  return events.filter(({ tid }) => tid === thread).sort((one, other) => (one.tts ?? 0) - (other.tts ?? 0));
}

export const benchmarks: Benchmark[] = [
  {
    name: 'milliseconds of script in a frame while 10,000 rows scroll',
    limit: 8,
    run: () => scriptInAFrame(scroll),
  },
  {
    name: 'milliseconds of script in a frame while 10,000 rows are selected as a range',
    limit: 8,
    run: () => scriptInAFrame(selectByRange),
  },
  {
    name: 'milliseconds of script in a frame while 10,000 rows are filtered by a typed word',
    limit: 8,
    run: () => scriptInAFrame(filterByWord),
  },
];
