import type { Page } from 'playwright-core';
import { accountOf, mainWindow, signIn } from '../e2e/person.ts';
import { startApplication } from '../standins/desktop/driver/driver.ts';
import { startServices } from '../standins/services/services.ts';
import type { Benchmark } from './benchmark.ts';
import { FRAME_MS, type Measure, workOfRounds } from './page-work.ts';

const TABS = 50;
const STEPS = 50;
const ROUNDS = 5;

/**
 * Each tab gets a history of its own, by clicks on the sidebar. It ends at a screen that has little to draw: what is
 * measured is the frame around the screens.
 */
async function fillTabs(window: Page): Promise<void> {
  await window.evaluate(
    async ([tabs, steps]) => {
      const click = (place: Element | undefined, metaKey = false) =>
        place?.dispatchEvent(new MouseEvent('click', { bubbles: true, metaKey }));
      // The sidebar may still be drawn anew.
      const places = () =>
        ['Main chat', 'Sessions', 'To Do', 'Automations'].map((name) =>
          [...document.querySelectorAll('nav button')].find(({ textContent }) =>
            textContent.startsWith(name),
          ),
        );
      for (let tab = 0; tab < tabs; tab++) {
        const rows = places();
        if (tab > 0) {
          click(rows[0], true);
          await new Promise((resolve) => setTimeout(resolve, 0));
          click([...document.querySelectorAll('[data-tab-row] [role="tab"]')].at(-1));
        }
        for (let step = 1; step < steps; step++) click(rows[step % rows.length]);
        click(rows.at(-1));
        await new Promise((resolve) => setTimeout(resolve, 0));
      }
    },
    [TABS, STEPS] as const,
  );
  const made = await window.locator('[data-tab-row]').getByRole('tab').count();
  if (made !== TABS) throw new Error(`The window has ${made} tabs.`);
}

type Round = (window: Page, measure: Measure) => Promise<void>;

const switchTabs: Round = async (window, measure) => {
  for (let tab = 0; tab < TABS; tab++) {
    const press = (place: number) =>
      document.querySelectorAll<HTMLElement>('[data-tab-row] [role="tab"]')[place]?.click();
    await measure(() => window.evaluate(press, tab));
  }
};

const dragSidebar: Round = async (window, measure) => {
  const edge = await window.getByRole('separator', { name: 'Resize sidebar' }).boundingBox();
  if (!edge) throw new Error('There is no edge to drag.');
  await window.mouse.move(edge.x + 3, 300);
  await window.mouse.down();
  for (const by of [10, 20, 30, 40, 50, 60, 50, 40, 30, 20, 10, 0]) {
    await measure(() => window.mouse.move(edge.x + 3 + by, 300));
  }
  await window.mouse.up();
};

/** Each frame is drawn a few times and counts as the best of them, since a shared machine slows some. */
async function slowestFrame(round: Round): Promise<number> {
  const services = await startServices();
  const application = await startApplication({ services: services.origin, platform: 'darwin' });
  const window = await mainWindow(application);
  await signIn(window);
  await accountOf(window).waitFor();
  await fillTabs(window);
  const rounds: number[][] = [];
  while (rounds.length < ROUNDS) rounds.push(await workOfRounds(window, (measure) => round(window, measure)));
  await application.stop();
  await services.stop();
  const [first = []] = rounds;
  const best = first.map((_, frame) => Math.min(...rounds.map((frames) => frames[frame] ?? Number.NaN)));
  return Math.max(...best) / FRAME_MS;
}

const FULL = `with ${TABS} tabs of ${STEPS} steps each: the slowest, against the time there is for a frame`;

/**
 * Most of it is the browser's, which lays out and paints the whole window: our script takes a third of a switch, and a
 * sixth of a move. A switch of three frames is still one at once, and an edge that is drawn in every second frame
 * follows the hand.
 */
export const benchmarks: Benchmark[] = [
  { name: `switching tabs ${FULL}`, limit: 3, run: () => slowestFrame(switchTabs) },
  { name: `dragging the sidebar ${FULL}`, limit: 2, run: () => slowestFrame(dragSidebar) },
];
