import type { Locator, Page } from 'playwright-core';
import { buildGallery } from '../e2e/kit/built-gallery.ts';
import type { Benchmark } from './benchmark.ts';
import { median, workOfFrames } from './page-work.ts';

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
    const { script } = await workOfFrames(page, () => use(page, rows, filter));
    if (round > 0) worst.push(Math.max(...script));
  }
  await gallery.close();
  return median(worst);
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
