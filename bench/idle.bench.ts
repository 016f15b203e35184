import { mainWindow, signedInWindow } from '../e2e/person.ts';
import { type RunningApplication, startApplication } from '../standins/desktop/driver/driver.ts';
import { startServices } from '../standins/services/services.ts';
import type { Benchmark } from './benchmark.ts';
import { untilCoreRests } from './core-work.ts';

/** Long enough for what comes round every few seconds, and for what comes every half minute to fall into it. */
const WATCHED_MS = 31_000;
const SETTLING_MS = 5_000;
/** The least of them counts: on a busy machine every waking takes several times as long. */
const ROUNDS = 3;

/**
 * The processor time of the core and of the processes that its pages run in. Other processes are the stand-ins' own,
 * and so is the drawing of the desktop page, which is closed before anything is measured.
 */
async function worked({ control, browser }: Watched): Promise<number> {
  const { processInfo } = await browser.send('SystemInfo.getProcessInfo');
  const pages = processInfo.filter(({ type }) => type === 'renderer');
  return pages.reduce((sum, { cpuTime }) => sum + 1000 * cpuTime, await control('worked'));
}

interface Watched extends Pick<RunningApplication, 'control'> {
  browser: Awaited<ReturnType<typeof inspectorOf>>;
}

async function inspectorOf({ desktop }: RunningApplication) {
  const browser = desktop.context().browser();
  if (!browser) throw new Error('The browser has gone.');
  return browser.newBrowserCDPSession();
}

async function percentOfACore(watched: Watched): Promise<number> {
  await untilCoreRests(watched);
  await pause(SETTLING_MS);
  const rounds: number[] = [];
  while (rounds.length < ROUNDS) {
    const [before, begun] = [await worked(watched), performance.now()];
    await pause(WATCHED_MS);
    rounds.push((100 * ((await worked(watched)) - before)) / (performance.now() - begun));
  }
  return Math.min(...rounds);
}

async function measureAll() {
  const services = await startServices();
  const application = await startApplication({ services: services.origin, platform: 'darwin' });
  try {
    await signedInWindow(application);
    const watched = { control: application.control, browser: await inspectorOf(application) };
    await application.desktop.close();
    const open = await percentOfACore(watched);
    await (await mainWindow(application)).close();
    return { open, closed: await percentOfACore(watched) };
  } finally {
    await application.stop();
    await services.stop();
  }
}

function pause(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}

let measured: ReturnType<typeof measureAll> | undefined;
const measure = () => {
  measured ??= measureAll();
  return measured;
};

export const benchmarks: Benchmark[] = [
  {
    name: 'percent of a core that core and pages use with the main chat open and nobody there',
    limit: 1,
    run: async () => (await measure()).open,
  },
  {
    name: 'percent of a core that core and pages use with the main window closed',
    limit: 1,
    run: async () => (await measure()).closed,
  },
];
