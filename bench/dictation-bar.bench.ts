/** The bar is on the screen all day: at rest it must cost nothing. */
import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { dictationBar, placeOf } from '../e2e/dictation/dictation-bar.ts';
import { signedInWindow } from '../e2e/person.ts';
import { type RunningApplication, startApplication } from '../standins/desktop/driver/driver.ts';
import { startServices } from '../standins/services/services.ts';
import type { Benchmark } from './benchmark.ts';

/** Ten rounds of the timer that follows the pointer. */
const IDLE_MS = 5_000;
const SETTLE_MS = 2_000;

/** Counts what the page works out anew, and what passes on its line to the core in either direction. */
async function watchActivity(bar: Page): Promise<(during: () => Promise<unknown>) => Promise<number>> {
  const inspector = await bar.context().newCDPSession(bar);
  let messages = 0;
  inspector.on('Network.webSocketFrameReceived', () => (messages += 1));
  inspector.on('Network.webSocketFrameSent', () => (messages += 1));
  await inspector.send('Network.enable');
  await bar.reload();
  await placeOf(bar).waitFor();
  await inspector.send('Performance.enable');
  if (messages === 0) throw new Error('The bar’s messages are not seen.');

  async function soFar(): Promise<number> {
    const { metrics } = await inspector.send('Performance.getMetrics');
    const drawings = metrics.filter(({ name }) => name === 'LayoutCount' || name === 'RecalcStyleCount');
    return drawings.reduce((sum, { value }) => sum + value, messages);
  }
  return async (during) => {
    const before = await soFar();
    await during();
    return (await soFar()) - before;
  };
}

async function idleAfterDictating({ control }: RunningApplication, bar: Page): Promise<number> {
  const activity = await watchActivity(bar);
  const dictating = await activity(async () => {
    await Promise.all([control('say', 'Then it rests.'), control('holdDictationKey')]);
    await control('releaseDictationKey');
    await bar.locator('[data-shell="handle"]').waitFor();
    await wait(SETTLE_MS);
  });
  if (dictating === 0) throw new Error('The bar’s drawing is not seen.');
  return activity(() => wait(IDLE_MS));
}

export const benchmarks: Benchmark[] = [
  {
    name: 'drawings and messages of an idle dictation bar in five seconds, after a dictation',
    limit: 0,
    async run() {
      const services = await startServices();
      const application = await startApplication({ services: services.origin, platform: 'win32' });
      try {
        await signedInWindow(application);
        return await idleAfterDictating(application, await dictationBar(application));
      } finally {
        await application.stop();
        await services.stop();
      }
    },
  },
];
