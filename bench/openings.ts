/** How long places take to open on a computer four times slower than this one. */
import type { Page } from 'playwright-core';
import { mainWindow, quit } from '../e2e/person.ts';
import type { Account } from '../standins/services/accounts/account.ts';
import type { Benchmark } from './benchmark.ts';
import { untilCoreRests } from './core-work.ts';
import { until, type WorkOfOpening, workOfOpening } from './page-work.ts';
import { syncedAccount } from './synced-account.ts';

const SLOWER = 4;
/** A place that takes longer to open feels slow, and so does one that then lets a click wait longer. */
const OPENS_MS = 500;
const ANSWERS_MS = 100;
/**
 * Of each start, the first round opens all places for the first time. The browser compiles then what they run: done
 * ahead, that would hold up the first picture of the start.
 */
const STARTS = 3;
const ROUNDS = 2;

type Act = (window: Page) => Promise<unknown>;

export interface Place {
  open: Act;
  isDrawn: string;
  /** What leads to where it is opened from. */
  before?: Act;
}

/** By their names, in the order in which a round goes through them. */
type Places = Record<string, Place>;
type Work = Record<string, WorkOfOpening>;

/** Each place is opened for the first time, and again as it usually is later. */
export function openingBenchmarks(places: Places, accountAt: (now: number) => Account): Benchmark[] {
  let measured: Promise<Work[][]> | undefined;
  const figure = async (place: string, isFirst: boolean, of: keyof WorkOfOpening) => {
    measured ??= measureStarts(places, accountAt(Date.now()));
    const rounds = (await measured).flatMap(([first, ...later]) => (isFirst ? [first] : later));
    // The same work may run slower after one start than after another, and never quicker than it can.
    return Math.min(...rounds.map((work) => work?.[place]?.[of] ?? Number.NaN));
  };
  return Object.keys(places).flatMap((place) =>
    [true, false].flatMap((isFirst) => {
      const when = `${place}, opened ${isFirst ? 'for the first time' : 'again'}: milliseconds`;
      return [
        {
          name: `${when} until it is drawn`,
          limit: OPENS_MS,
          run: () => figure(place, isFirst, 'untilDrawn'),
        },
        {
          name: `${when} that a click then waits`,
          limit: ANSWERS_MS,
          run: () => figure(place, isFirst, 'longestAfter'),
        },
      ];
    }),
  );
}

async function measureStarts(places: Places, account: Account): Promise<Work[][]> {
  const { start, end } = await syncedAccount(account);
  const starts: Work[][] = [];
  while (starts.length < STARTS) {
    const application = await start();
    const window = await mainWindow(application);
    await untilCoreRests(application);
    const rounds: Work[] = [];
    while (rounds.length < ROUNDS) rounds.push(await openAll(window, places));
    starts.push(rounds);
    // The next start goes on where this one ends.
    await click('nav button', 'Main chat')(window);
    await quit(application);
    await application.stop();
  }
  await end();
  return starts;
}

async function openAll(window: Page, places: Places): Promise<Work> {
  const work: Work = {};
  for (const [name, { before, open, isDrawn }] of Object.entries(places)) {
    await before?.(window);
    // The page looks before it is asked: what it does behind the first picture isn't the opening's.
    const { untilDrawn, longestAfter } = await workOfOpening(window, () =>
      Promise.all([until(window, isDrawn), open(window)]),
    );
    work[name] = { untilDrawn: SLOWER * untilDrawn, longestAfter: SLOWER * longestAfter };
  }
  return work;
}

export function click(rows: string, name: string): Act {
  return (window) =>
    window.evaluate(
      ([rows, name]) => {
        const all = [...document.querySelectorAll<HTMLElement>(rows)];
        const named = all.findLast(({ textContent }) => textContent.includes(name));
        if (!named) throw new Error(`There is no "${name}".`);
        named.click();
      },
      [rows, name] as const,
    );
}

export function press(key: string): Act {
  return (window) => window.keyboard.press(key);
}

export function has(selector: string, words = ''): string {
  return `[...document.querySelectorAll('${selector}')].some(({ textContent }) => textContent.includes('${words}'))`;
}
