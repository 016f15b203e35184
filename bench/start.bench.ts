/*
 * Starts the application again and again, each time as a new process, and measures how long it
 * takes to be usable or how long it holds everything else up. Times are given as ratios to a
 * yardstick taken in the same loop: an empty browser page, a small core, or the same application
 * on an empty account. Those ratios divide one median by the other, while the holds are plain
 * milliseconds and take the least of the starts. The two figures about accounts come from one
 * shared run; the other benchmarks each bring up services of their own.
 */
import { writeFileSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { accountOf, askForCode, MIKA, mainWindow, quit, typeCode } from '../e2e/person.ts';
import { findUnseenBrowser } from '../standins/desktop/browser/find-browser.ts';
import { type StartOptions, startApplication } from '../standins/desktop/driver/driver.ts';
import { buildSmallCore } from '../standins/desktop/driver/small-core.ts';
import { type AccountSizes, LARGE, large } from '../standins/services/accounts/large.ts';
import { startServices } from '../standins/services/services.ts';
import { EMAILED_CODE } from '../standins/services/sign-in/emailed-code.ts';
import type { Benchmark } from './benchmark.ts';
import { median } from './page-work.ts';
import { syncedAccount } from './synced-account.ts';

const STARTS = 5;
const WATCHED_MS = 5_000;
const EMPTY_PAGE = 'data:text/html,<input autofocus>';

async function readyForTyping(page: Page): Promise<void> {
  // A focused input is the sign that typing would land somewhere. The same test serves the
  // application and the bare pages it is compared with, which is why those carry an `autofocus`
  // input. Looking every 10 ms keeps the error in the timing to about that much.
  await page.waitForFunction(() => document.activeElement instanceof HTMLInputElement, undefined, {
    polling: 10,
  });
}

async function startOfNoriva(services: string): Promise<number> {
  const begun = performance.now();
  const application = await startApplication({ services });
  await readyForTyping(await application.page(/\/window\/index\.html/));
  // Taken before `stop`, so that closing the application doesn't count as part of its start.
  const taken = performance.now() - begun;
  await application.stop();
  return taken;
}

async function startOfAnEmptyPage(): Promise<number> {
  // A new profile for each start, so that none profits from what an earlier one cached. It is made
  // before the clock starts.
  const profile = await mkdtemp(join(tmpdir(), 'noriva-empty-'));
  const begun = performance.now();
  const browser = await chromium.launchPersistentContext(profile, { executablePath: findUnseenBrowser() });
  // A persistent context usually opens with a page of its own, and that one is used. Another is
  // opened only if there is none.
  const [page = await browser.newPage()] = browser.pages();
  await page.goto(EMPTY_PAGE);
  await readyForTyping(page);
  const taken = performance.now() - begun;
  await browser.close();
  // Files of the profile can still be in use for a moment after the browser has closed, hence the
  // retries.
  await rm(profile, { recursive: true, force: true, maxRetries: 5 });
  return taken;
}

/** The middle of a few, in turns: what else the machine does slows both. */
async function ratio(): Promise<number> {
  const services = await startServices();
  const ours: number[] = [];
  const empty: number[] = [];
  for (let start = 0; start < STARTS; start++) {
    ours.push(await startOfNoriva(services.origin));
    empty.push(await startOfAnEmptyPage());
  }
  await services.stop();
  return median(ours) / median(empty);
}

/** The processor time that the core takes until its first page can be typed into, had its processor the usual pace. */
async function coreWork(options: StartOptions, address: RegExp): Promise<number> {
  const application = await startApplication(options);
  await readyForTyping(await application.page(address));
  // Dividing by the slowdown makes starts on a busy and on an idle machine comparable: 600 worked
  // at a slowdown of 1.5 counts as 400.
  const worked = (await application.control('worked')) / (await application.control('slower'));
  await application.stop();
  return worked;
}

/** Most of it is one piece that can't be parted: the platform compiles and evaluates the core's program as a whole. */
async function loading(): Promise<number> {
  const services = await startServices();
  const { folder, core } = await buildSmallCore('bench/bridge/core.ts', 'bench/bridge/both-ways.ts');
  // Has to exist before the first start of the small core, since `coreWork` waits for a page of
  // this name and for a focused input in it.
  writeFileSync(join(folder, 'page.html'), '<!doctype html><input autofocus>');
  const ours: number[] = [];
  const least: number[] = [];
  for (let start = 0; start < STARTS; start++) {
    ours.push(await coreWork({ services: services.origin }, /\/window\/index\.html/));
    least.push(await coreWork({ core }, /page\.html/));
  }
  await services.stop();
  await rm(folder, { recursive: true });
  return median(ours) / median(least);
}

async function startsWith(sizes: AccountSizes) {
  // Signing in and the first sync happen in here, once for each size. The starts below all use the
  // home that this leaves behind, so they measure a return to a known account.
  const { start, end } = await syncedAccount(large(Date.now(), sizes));
  return {
    async longestHold(): Promise<number> {
      const application = await start();
      const hold = await application.control('longestHold', WATCHED_MS);
      await quit(application);
      await application.stop();
      return hold;
    },
    async untilMainChat(): Promise<number> {
      const begun = performance.now();
      const application = await start();
      const window = await application.page(/\/window\/index\.html/);
      // A locator looks only every half second by then.
      await window.waitForFunction(
        () => document.querySelector('main [contenteditable], main textarea'),
        undefined,
        { polling: 10 },
      );
      const taken = performance.now() - begun;
      await quit(application);
      await application.stop();
      return taken;
    },
    end,
  };
}

async function startsOfAccounts() {
  const full = await startsWith(LARGE);
  const empty = await startsWith({ sessions: 0, chats: 0, todos: 0, files: 0 });
  const ours: number[] = [];
  const least: number[] = [];
  const holds: number[] = [];
  // Each turn starts the large account twice, once for the time and once for the hold, because
  // watching for holds is itself work that could distort the time. Both accounts keep their
  // services until the loop is through.
  for (let start = 0; start < STARTS; start++) {
    ours.push(await full.untilMainChat());
    least.push(await empty.untilMainChat());
    holds.push(await full.longestHold());
  }
  await Promise.all([full.end(), empty.end()]);
  // Other work on the machine can lengthen a hold but hardly shorten it, so the least is nearest
  // to the application's own. Of 48, 61, 47, 55 and 50 ms it gives 47, where a median would give
  // 50.
  return { largeToEmpty: median(ours) / median(least), hold: Math.min(...holds) };
}

let measuring: ReturnType<typeof startsOfAccounts> | undefined;
function ofAccounts(figure: keyof Awaited<ReturnType<typeof startsOfAccounts>>): Promise<number> {
  // Whichever figure is asked for first sets off the whole run, and the other one waits for the
  // same promise.
  measuring ??= startsOfAccounts();
  return measuring.then((figures) => figures[figure]);
}

async function signingIn(): Promise<number> {
  const services = await startServices();
  const holds: number[] = [];
  for (let start = 0; start < STARTS; start++) {
    const application = await startApplication({ services: services.origin });
    const window = await mainWindow(application);
    await askForCode(window, MIKA);
    // Left unawaited on purpose: the watch has to be running while the code is typed and the
    // account appears. Awaited here, it would be over before the sign-in began.
    const hold = application.control('longestHold', WATCHED_MS);
    await typeCode(window, EMAILED_CODE);
    await accountOf(window).waitFor();
    holds.push(await hold);
    await application.stop();
  }
  await services.stop();
  return Math.min(...holds);
}

export const benchmarks: Benchmark[] = [
  {
    name: 'from the start of the process to a sign-in ready for typing, against an empty page',
    // No limit: much of it is the stand-in desktop's own start.
    run: ratio,
  },
  {
    name: 'processor time of the core until a sign-in is ready for typing, against a core that opens a page and sends a request',
    limit: 2.3,
    run: loading,
  },
  {
    name: 'from the start of the process to the main chat, with a large account against an empty one',
    limit: 1.5,
    run: () => ofAccounts('largeToEmpty'),
  },
  {
    // From when the core's program is loaded: its compiling and its evaluating are a piece each, of some 100 ms.
    name: 'milliseconds for which everything else is held up as it starts with a large account',
    limit: 50,
    run: () => ofAccounts('hold'),
  },
  {
    name: 'milliseconds for which everything else is held up as somebody signs in',
    // No limit: half of it is the system's, the first look at a time zone and the start of a program, which can't be
    // parted. The rest are some forty requests that begin together.
    run: signingIn,
  },
];
