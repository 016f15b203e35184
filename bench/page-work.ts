/** How long a page works for something, in milliseconds of its own thread: others may slow the machine down. */
import type { Page } from 'playwright-core';

/** What a screen with 60 pictures a second leaves for one, and how much of that a page's script may take. */
export const FRAME_MS = 16;
export const SCRIPT_MS = 8;

export interface Work {
  all: number;
  /** All but styles and layout: rather too much than too little. */
  script: number;
}

/** Does something, and waits until the page has drawn what comes of it. */
export type MeasureWork = (act: () => Promise<unknown>) => Promise<Work>;

export async function watchWork(page: Page): Promise<MeasureWork> {
  const inspector = await page.context().newCDPSession(page);
  await inspector.send('Performance.enable', { timeDomain: 'threadTicks' });

  async function soFar(): Promise<Work> {
    const { metrics } = await inspector.send('Performance.getMetrics');
    const ms = (wanted: string) => 1000 * (metrics.find(({ name }) => name === wanted)?.value ?? Number.NaN);
    // The browser's own figure for script leaves out what runs after a promise, as much of React's drawing does.
    const all = ms('TaskDuration');
    return { all, script: all - ms('LayoutDuration') - ms('RecalcStyleDuration') };
  }

  return async (act) => {
    const before = await soFar();
    await act();
    await page.evaluate(painted);
    const after = await soFar();
    return { all: after.all - before.all, script: after.script - before.script };
  };
}

function painted(): Promise<void> {
  return new Promise((resolve) => {
    requestAnimationFrame(() => {
      const afterwards = new MessageChannel();
      afterwards.port1.onmessage = () => resolve();
      afterwards.port2.postMessage(undefined);
    });
  });
}

/** The usual one of some measurements: a collection of garbage falls into one or another. */
export function median(values: readonly number[]): number {
  return values.toSorted((one, other) => one - other)[Math.floor(values.length / 2)] ?? Number.NaN;
}
