import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { accountOf, mainWindow, signIn } from '../e2e/person.ts';
import { recordOf } from '../main/base/values/stored-values.ts';
import { startApplication } from '../standins/desktop/driver/driver.ts';
import { large } from '../standins/services/accounts/large.ts';
import { startServices } from '../standins/services/services.ts';
import type { Benchmark } from './benchmark.ts';
import { median, SCRIPT_MS, scriptOfRounds, untilAtRest } from './page-work.ts';

const FILES = 10_000;
const TURNS = 25;
const ROUNDS = 5;

/** What reads code, documents and sheets. */
const VIEWERS = /node_modules\/(shiki|@shikijs|mammoth|@e965)\//;

/** How many modules of the viewers' packages the main window loads before anybody opens a file. */
function viewersAtStart(): number {
  const folder = mkdtempSync(join(tmpdir(), 'noriva-window-'));
  const bundler = ['node_modules/vite/bin/vite.js', 'build', 'renderer/window', '--logLevel', 'error'];
  const how = ['--sourcemap', '--bypass-lock', '--emptyOutDir', '--outDir', folder];
  execFileSync(process.execPath, [...bundler, ...how], { stdio: 'inherit' });
  const page = readFileSync(join(folder, 'index.html'), 'utf8');
  const scripts = new Set(page.match(/[\w.-]+\.js(?=")/g));
  const modules: unknown[] = [];
  // A set goes on with what is added while it is read.
  for (const script of scripts) {
    const path = join(folder, 'assets', script);
    const code = readFileSync(path, 'utf8');
    for (const [, next = ''] of code.matchAll(/(?:\bfrom|\bimport)\s*["']\.\/([\w.-]+\.js)["']/g))
      scripts.add(next);
    modules.push(...[recordOf(JSON.parse(readFileSync(`${path}.map`, 'utf8'))).sources].flat());
  }
  rmSync(folder, { recursive: true });
  if (!modules.some((name) => String(name).endsWith('/files-view.tsx')))
    throw new Error('The scripts are not those of the window.');
  return modules.filter((name) => VIEWERS.test(String(name))).length;
}

/** Of the slowest of some turns of the wheel, each as it usually is, against what a frame has for script. */
async function scrolling(window: Page): Promise<number> {
  const list = window.getByRole('listbox', { name: 'Files' });
  const frames = await scriptOfRounds(window, ROUNDS * TURNS, async (measure, turn) => {
    if (turn % TURNS === 0) {
      await list.evaluate((scroller) => scroller.scrollTo(0, 0));
      await list.hover();
    }
    await measure(() => window.mouse.wheel(0, 700));
  });
  const turns = Array.from({ length: TURNS }, (_, turn) =>
    frames.filter((_, frame) => frame % TURNS === turn),
  );
  return Math.max(...turns.map(median)) / SCRIPT_MS;
}

async function measureAll() {
  const account = large(Date.now(), { sessions: 0, chats: 0, todos: 0, files: FILES });
  const services = await startServices({ account });
  const application = await startApplication({ services: services.origin, platform: 'darwin' });
  try {
    const window = await mainWindow(application);
    await signIn(window);
    await accountOf(window).waitFor();
    await window.getByRole('navigation').getByRole('button', { name: 'Files' }).first().click();
    await window.getByRole('heading', { name: /^Files ?\d{5}/ }).waitFor({ timeout: 120_000 });
    await untilAtRest(window);
    const list = await scrolling(window);
    await window.getByRole('button', { name: 'View and sort' }).click();
    await window.getByRole('menuitemcheckbox', { name: 'Grid' }).click();
    await untilAtRest(window);
    return { list, grid: await scrolling(window) };
  } finally {
    await application.stop();
    await services.stop();
  }
}

let measured: ReturnType<typeof measureAll> | undefined;
const measure = () => {
  measured ??= measureAll();
  return measured;
};

export const benchmarks: Benchmark[] = [
  {
    name: 'modules that read code, documents and sheets, among the first scripts of the main window',
    limit: 0,
    run: viewersAtStart,
  },
  {
    name: 'script of a frame while 10,000 files scroll as a list, against half of its time',
    limit: 1,
    run: async () => (await measure()).list,
  },
  {
    name: 'script of a frame while 10,000 files scroll as a grid, against half of its time',
    limit: 1,
    run: async () => (await measure()).grid,
  },
];
