/**
 * Whether one run of the application needs more and more. It is looked at again and again, each time after what nobody
 * needs was collected. What a person has open differs from look to look, so the least of many is what counts.
 */
import type { Page } from 'playwright-core';
import type { RunningApplication } from '../standins/desktop/driver/driver.ts';

/** How much more may be held in the last third than in the middle one. */
const GROWTH = 1.15;
const FEWEST_LOOKS = 15;

/** V8 translates what is used for the first time, and keeps that: it tells of the person, not of a leak. */
const CODE = ['code', 'object shape'];
const [CORE, WINDOW] = ['core', 'window'];

export function createMemory({ control }: RunningApplication) {
  const looks = new Map<string, number[]>();
  let watched: Page | undefined;

  function keep(name: string, held: number): void {
    looks.set(name, [...(looks.get(name) ?? []), held]);
  }

  return {
    async look(window: Page): Promise<void> {
      if (window !== watched) looks.delete(WINDOW);
      watched = window;
      keep(CORE, await control('bytesHeld'));
      keep(WINDOW, await bytesHeldBy(window));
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

interface HeapSnapshot {
  snapshot: { meta: { node_fields: string[]; node_types: [types: string[]] } };
  /** All fields of all things in turn. */
  nodes: number[];
}

/** The browser collects first what nobody needs. Elements count, too, also those that no document shows any more. */
async function bytesHeldBy(page: Page): Promise<number> {
  const inspector = await page.context().newCDPSession(page);
  const pieces: string[] = [];
  inspector.on('HeapProfiler.addHeapSnapshotChunk', ({ chunk }) => pieces.push(chunk));
  await inspector.send('HeapProfiler.takeHeapSnapshot', { reportProgress: false });
  await inspector.detach();
  const { snapshot, nodes }: HeapSnapshot = JSON.parse(pieces.join(''));
  const { node_fields: fields, node_types: types } = snapshot.meta;
  const [type, size] = [fields.indexOf('type'), fields.indexOf('self_size')];
  const code = CODE.map((name) => types[0].indexOf(name));
  let held = 0;
  for (let at = 0; at < nodes.length; at += fields.length) {
    if (!code.includes(nodes[at + type] ?? -1)) held += nodes[at + size] ?? 0;
  }
  return held;
}

export type Memory = ReturnType<typeof createMemory>;
