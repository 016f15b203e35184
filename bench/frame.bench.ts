import type { Page } from 'playwright-core';
import { accountOf, mainWindow, signIn } from '../e2e/person.ts';
import { startApplication } from '../standins/desktop/driver.ts';
import { startServices } from '../standins/services/services.ts';
import type { Benchmark } from './benchmark.ts';

const TABS = 50;
const STEPS = 50;
const ROUNDS = 5;
/** What a screen with 60 pictures a second leaves for one. */
const FRAME_MS = 16;

/** Each tab with a history of its own, made by clicks as a person makes it. */
function fillTabs(window: Page): Promise<void> {
  return window.evaluate(
    async ([tabs, steps]) => {
      const rows = [...document.querySelectorAll('nav button[aria-current], nav button[title]')].slice(0, 4);
      for (let tab = 0; tab < tabs; tab++) {
        if (tab > 0) rows[0]?.dispatchEvent(new MouseEvent('click', { bubbles: true, metaKey: true }));
        for (let step = 0; step < steps; step++) {
          rows[step % rows.length]?.dispatchEvent(new MouseEvent('click', { bubbles: true }));
        }
        await new Promise((resolve) => setTimeout(resolve, 0));
      }
    },
    [TABS, STEPS] as const,
  );
}

/** The slowest frame of a round: from the click at its beginning until it is painted. */
function switchTabs(window: Page): Promise<number> {
  return window.evaluate(async () => {
    const frames: number[] = [];
    for (const tab of document.querySelectorAll<HTMLElement>('[role="tablist"] [role="tab"]')) {
      const taken = await new Promise<number>((resolve) => {
        requestAnimationFrame(() => {
          const begun = performance.now();
          const painted = new MessageChannel();
          painted.port1.onmessage = () => resolve(performance.now() - begun);
          tab.click();
          painted.port2.postMessage(undefined);
        });
      });
      frames.push(taken);
    }
    return Math.max(...frames);
  });
}

/** The same for the moves of a pointer, which the browser hands out at the beginning of a frame. */
async function dragSidebar(window: Page): Promise<number> {
  await window.evaluate(() => {
    const frames: number[] = [];
    Object.assign(globalThis, { frames });
    addEventListener(
      'pointermove',
      () => {
        const begun = performance.now();
        requestAnimationFrame(() => {
          const painted = new MessageChannel();
          painted.port1.onmessage = () => frames.push(performance.now() - begun);
          painted.port2.postMessage(undefined);
        });
      },
      { capture: true },
    );
  });
  const edge = await window.getByRole('separator', { name: 'Resize sidebar' }).boundingBox();
  if (!edge) throw new Error('There is no edge to drag.');
  await window.mouse.move(edge.x + 3, 300);
  await window.mouse.down();
  await window.mouse.move(edge.x + 60, 300, { steps: 30 });
  await window.mouse.move(edge.x + 3, 300, { steps: 30 });
  await window.mouse.up();
  return window.evaluate(() => Math.max(...(Reflect.get(globalThis, 'frames') as number[])));
}

/** The best of a few rounds: what else the machine does slows some of them. */
async function slowestFrame(round: (window: Page) => Promise<number>): Promise<number> {
  const services = await startServices();
  const application = await startApplication({ services: services.origin, platform: 'darwin' });
  const window = await mainWindow(application);
  await signIn(window);
  await accountOf(window).waitFor();
  await fillTabs(window);
  const rounds: number[] = [];
  while (rounds.length < ROUNDS) rounds.push(await round(window));
  await application.stop();
  await services.stop();
  return Math.min(...rounds) / FRAME_MS;
}

const FULL = `with ${TABS} tabs of ${STEPS} steps each: its slowest frame, against the time for one`;

export const benchmarks: Benchmark[] = [
  { name: `switching tabs ${FULL}`, limit: 1, run: () => slowestFrame(switchTabs) },
  { name: `dragging the sidebar ${FULL}`, limit: 1, run: () => slowestFrame(dragSidebar) },
];
