/** The places of an account that is years old, opened on a computer four times slower than this one. */
import type { Page } from 'playwright-core';
import { accountOf, mainWindow, signIn } from '../e2e/person.ts';
import { startApplication } from '../standins/desktop/driver/driver.ts';
import { large } from '../standins/services/accounts/large.ts';
import { startServices } from '../standins/services/services.ts';
import type { Benchmark } from './benchmark.ts';
import { untilCoreRests } from './core-work.ts';
import { paceOf, until, workOfOpening } from './page-work.ts';

/** What such a computer needs for the work of `paceOf`. */
const SLOW_PACE_MS = 90;
/** A place that takes longer to open feels slow. */
const OPENS_MS = 500;
const ROUNDS = 5;
const SYNC_MS = 600_000;

type Act = (window: Page) => Promise<unknown>;

/** What opens each place, and what shows that it is drawn. In the order in which a round goes through them. */
const PLACES: Record<string, [act: Act, isDrawn: string]> = {
  Files: [click('nav button', 'Files'), has('[role="listbox"][aria-label="Files"] [role="option"]')],
  Sessions: [click('nav button', 'Sessions'), has('[role="listbox"][aria-label="Sessions"] [role="option"]')],
  'To Do': [click('nav button', 'To Do'), has('[role="grid"][aria-label="To-dos"] [role="row"]')],
  'the account menu': [click('nav button', 'Mika Aoyama'), has('[role="menuitem"]')],
  'the settings': [click('[role="menuitem"]', 'Settings'), has('[aria-label="Settings pages"]')],
  'what lay under the settings': [press('Escape'), `!${has('[aria-label="Settings pages"]')}`],
  'the search': [press('Meta+k'), has('[role="combobox"]')],
  'what lay under the search': [press('Escape'), `!${has('[role="combobox"]')}`],
  'a new tab': [press('Meta+t'), isAtTab(1)],
  'the tab before': [press('Control+Tab'), isAtTab(0)],
};

function click(rows: string, name: string): Act {
  return (window) =>
    window.evaluate(
      ([rows, name]) => {
        const named = [...document.querySelectorAll<HTMLElement>(rows)].find(({ textContent }) =>
          textContent.startsWith(name),
        );
        if (!named) throw new Error(`There is no "${name}".`);
        named.click();
      },
      [rows, name] as const,
    );
}

function press(key: string): Act {
  return (window) => window.keyboard.press(key);
}

function has(selector: string): string {
  return `(document.querySelector('${selector}') !== null)`;
}

function isAtTab(place: number): string {
  return `document.querySelectorAll('[data-tab-row="Tabs"] [role="tab"]')[${place}]?.ariaSelected === 'true'`;
}

async function openPlaces(window: Page): Promise<Record<string, number>> {
  const work: Record<string, number> = {};
  for (const [name, [act, isDrawn]] of Object.entries(PLACES)) {
    const slower = SLOW_PACE_MS / (await paceOf(window));
    const milliseconds = await workOfOpening(window, async () => {
      await act(window);
      await until(window, isDrawn);
    });
    work[name] = slower * milliseconds;
  }
  // Without the tab that was opened.
  await window.keyboard.press('Control+Tab');
  await until(window, isAtTab(1));
  await window.keyboard.press('Meta+w');
  await until(window, `!${has('[data-tab-row="Tabs"]')}`);
  return work;
}

async function measureAll() {
  const services = await startServices({ account: large(Date.now()) });
  const application = await startApplication({ services: services.origin, platform: 'darwin' });
  try {
    const window = await mainWindow(application);
    await signIn(window);
    await accountOf(window).waitFor({ timeout: SYNC_MS });
    await untilCoreRests(application);
    const rounds = [];
    while (rounds.length <= ROUNDS) rounds.push(await openPlaces(window));
    return rounds;
  } finally {
    await application.stop();
    await services.stop();
  }
}

let measured: ReturnType<typeof measureAll> | undefined;

/** The first time, and each later one. */
async function openings(place: string): Promise<[first: number, ...later: number[]]> {
  measured ??= measureAll();
  const [first = Number.NaN, ...later] = (await measured).map((round) => round[place] ?? Number.NaN);
  return [first, ...later];
}

export const benchmarks: Benchmark[] = Object.keys(PLACES).flatMap((place) => [
  {
    name: `milliseconds until ${place} is opened for the first time and answers`,
    run: async () => (await openings(place))[0],
  },
  {
    name: `milliseconds until ${place} is opened again and answers`,
    limit: OPENS_MS,
    // The best of them, since a shared machine slows some.
    run: async () => Math.min(...(await openings(place)).slice(1)),
  },
]);
