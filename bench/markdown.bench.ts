import type { Page } from 'playwright-core';
import { buildGallery } from '../e2e/kit/built-gallery.ts';
import type {} from '../renderer/gallery/texts/text-bench.ts';
import type { Benchmark } from './benchmark.ts';

const ROUNDS = 12;
const LONG_ANSWER = 200_000;
const PIECES = 2000;

const SECTION = `## What to decide

The ferry leaves **twenty minutes earlier** from Monday, so the tour can't begin at the *old pier*. I checked the
[timetable](https://ferry.example/timetable) and https://ferry.example/tours, and ran \`npm run plan\`.

1. Where we meet: the customs house has a roof and a café.
2. Who opens the gate:
   - Mika has the key until Friday.
   - Jonas takes over at the weekend.

| Place | Walk | Cost |
| :-- | --: | --: |
| Customs house | 4 min | €120.00 |
| Old pier | 2 min | €0.00 |

> Nobody remembers a tour for being punctual.

\`\`\`ts
const groups = await planGroups({ day: 'monday', start: 'customs-house', capacity: 18 });
\`\`\`

`;

const answer = SECTION.repeat(Math.ceil(LONG_ANSWER / SECTION.length)).slice(0, LONG_ANSWER);

async function inPage(measure: (page: Page) => Promise<number>): Promise<number> {
  const gallery = await buildGallery();
  const page = await gallery.look('any-text');
  await page.waitForFunction(() => 'textBench' in window);
  const measured = await measure(page);
  await gallery.close();
  return measured;
}

/** The quickest of a few, in turns: what else the machine does slows both. */
function drawing(): Promise<number> {
  return inPage((page) =>
    page.evaluate(
      ([source, rounds]) => {
        const { parse, draw } = window.textBench;
        const times = Array.from({ length: rounds }, () => ({ parsed: parse(source), drawn: draw(source) }));
        return Math.min(...times.map(({ drawn }) => drawn)) / Math.min(...times.map(({ parsed }) => parsed));
      },
      [answer, ROUNDS] as const,
    ),
  );
}

function growing(): Promise<number> {
  return inPage((page) =>
    page.evaluate(
      ([source, pieces]) => {
        const { parse, stream } = window.textBench;
        const parsed = Math.min(...Array.from({ length: 5 }, () => parse(source)));
        return stream(source, pieces) / parsed;
      },
      [answer, PIECES] as const,
    ),
  );
}

export const benchmarks: Benchmark[] = [
  { name: 'a long answer on the page, against the parser alone', limit: 3, run: drawing },
  // Parsing all of it at every piece would take a thousand.
  { name: 'a long answer that arrives in 2,000 pieces, against parsing it once', limit: 100, run: growing },
];
