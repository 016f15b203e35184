/**
 * Whether one run of the application needs more and more. It is looked at again and again, each time after what nobody
 * needs was collected. What a person has open differs from look to look, so the least of many is what counts.
 */
import type { Page } from 'playwright-core';
import type { RunningApplication } from '../standins/desktop/driver/driver.ts';

/** How much more may be held in the last third than in the middle one. */
const GROWTH = 1.15;
const FEWEST_LOOKS = 15;

const OF_A_PAGE: Record<string, string> = {
  JSHeapUsedSize: 'heap of the window',
  Nodes: 'nodes of the window',
  JSEventListeners: 'listeners of the window',
};

export function createMemory({ control }: RunningApplication) {
  const looks = new Map<string, number[]>();
  let watched: Page | undefined;

  function keep(name: string, held: number): void {
    looks.set(name, [...(looks.get(name) ?? []), held]);
  }

  return {
    async look(window: Page): Promise<void> {
      if (window !== watched) for (const name of Object.values(OF_A_PAGE)) looks.delete(name);
      watched = window;
      keep('heap of the core', await control('bytesHeld'));
      const inspector = await window.context().newCDPSession(window);
      await inspector.send('HeapProfiler.collectGarbage');
      await inspector.send('Performance.enable');
      const { metrics } = await inspector.send('Performance.getMetrics');
      await inspector.detach();
      for (const { name, value } of metrics) if (OF_A_PAGE[name]) keep(OF_A_PAGE[name], value);
    },
    /** The least of the middle third and of the last one. */
    thirds: () =>
      [...looks].map(([name, held]) => {
        const [from, to] = [Math.floor(held.length / 3), Math.floor((2 * held.length) / 3)];
        const [middle, last] = [Math.min(...held.slice(from, to)), Math.min(...held.slice(to))];
        const hasGrown = held.length >= FEWEST_LOOKS && last > middle * GROWTH;
        return { name, looks: held, middle, last, hasGrown };
      }),
  };
}

export type Memory = ReturnType<typeof createMemory>;
