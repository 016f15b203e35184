import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { findUnseenBrowser } from '../standins/desktop/browser/find-browser.ts';
import { startApplication } from '../standins/desktop/driver/driver.ts';
import { startServices } from '../standins/services/services.ts';
import type { Benchmark } from './benchmark.ts';

const STARTS = 5;
const EMPTY_PAGE = 'data:text/html,<input autofocus>';

async function readyForTyping(page: Page): Promise<void> {
  await page.waitForFunction(() => document.activeElement instanceof HTMLInputElement, undefined, {
    polling: 10,
  });
}

async function startOfNoriva(services: string): Promise<number> {
  const begun = performance.now();
  const application = await startApplication({ services });
  await readyForTyping(await application.page(/\/window\/index\.html/));
  const taken = performance.now() - begun;
  await application.stop();
  return taken;
}

async function startOfAnEmptyPage(): Promise<number> {
  const profile = await mkdtemp(join(tmpdir(), 'noriva-empty-'));
  const begun = performance.now();
  const browser = await chromium.launchPersistentContext(profile, { executablePath: findUnseenBrowser() });
  const [page = await browser.newPage()] = browser.pages();
  await page.goto(EMPTY_PAGE);
  await readyForTyping(page);
  const taken = performance.now() - begun;
  await browser.close();
  await rm(profile, { recursive: true, force: true, maxRetries: 5 });
  return taken;
}

/** The quickest of a few, in turns: what else the machine does slows both. */
async function ratio(): Promise<number> {
  const services = await startServices();
  const ours: number[] = [];
  const empty: number[] = [];
  for (let start = 0; start < STARTS; start++) {
    ours.push(await startOfNoriva(services.origin));
    empty.push(await startOfAnEmptyPage());
  }
  await services.stop();
  return Math.min(...ours) / Math.min(...empty);
}

export const benchmarks: Benchmark[] = [
  {
    name: 'from the start of the process to a sign-in ready for typing, against an empty page',
    // No limit: much of it is the stand-in desktop's own start.
    run: ratio,
  },
];
