import type { Page } from 'playwright-core';
import { accountOf, mainWindow, signIn } from '../e2e/person.ts';
import { startApplication } from '../standins/desktop/driver/driver.ts';
import { startServices } from '../standins/services/services.ts';
import type { Benchmark } from './benchmark.ts';
import { FRAME_MS, watchWork } from './page-work.ts';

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

type Act = () => Promise<unknown>;

interface Measured {
  window: Page;
  frame: (act: Act) => Promise<number>;
}

async function measured(window: Page): Promise<Measured> {
  return { window, frame: await watchWork(window) };
}

async function switchTabs({ window, frame }: Measured): Promise<number[]> {
  const frames: number[] = [];
  for (let tab = 0; tab < TABS; tab++) {
    const press = (place: number) =>
      document.querySelectorAll<HTMLElement>('[data-tab-row] [role="tab"]')[place]?.click();
    frames.push(await frame(() => window.evaluate(press, tab)));
  }
  return frames;
}

async function dragSidebar({ window, frame }: Measured): Promise<number[]> {
  const edge = await window.getByRole('separator', { name: 'Resize sidebar' }).boundingBox();
  if (!edge) throw new Error('There is no edge to drag.');
  const frames: number[] = [];
  await window.mouse.move(edge.x + 3, 300);
  await window.mouse.down();
  for (const by of [10, 20, 30, 40, 50, 60, 50, 40, 30, 20, 10, 0]) {
    frames.push(await frame(() => window.mouse.move(edge.x + 3 + by, 300)));
  }
  await window.mouse.up();
  return frames;
}

/** Each frame is drawn a few times and counts as the best of them, since a shared machine slows some. */
async function slowestFrame(round: (measured: Measured) => Promise<number[]>): Promise<number> {
  const services = await startServices();
  const application = await startApplication({ services: services.origin, platform: 'darwin' });
  const window = await mainWindow(application);
  await signIn(window);
  await accountOf(window).waitFor();
  await fillTabs(window);
  const measure = await measured(window);
  const rounds: number[][] = [];
  while (rounds.length < ROUNDS) rounds.push(await round(measure));
  await application.stop();
  await services.stop();
  const [first = []] = rounds;
  const best = first.map((_, frame) => Math.min(...rounds.map((frames) => frames[frame] ?? Number.NaN)));
  return Math.max(...best) / FRAME_MS;
}

const FULL = `with ${TABS} tabs of ${STEPS} steps each: the slowest frame, against the time there is for one`;

export const benchmarks: Benchmark[] = [
  { name: `switching tabs ${FULL}`, limit: 1, run: () => slowestFrame(switchTabs) },
  { name: `dragging the sidebar ${FULL}`, limit: 1, run: () => slowestFrame(dragSidebar) },
];
