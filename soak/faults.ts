/** What must never happen, however bad the day: it is kept with what the person did just before. */
import { appendFileSync } from 'node:fs';
import { join } from 'node:path';
import type { BrowserContext, Page } from 'playwright-core';
import type { RunningApplication } from '../standins/desktop/driver/driver.ts';

const DEEDS_SHOWN = 12;

/**
 * Mistakes of the code, as they are written to a log: also what a page asked for and the core found no sense in. A
 * `fetch` that fails is a `TypeError`, too, and who adds an agent with too many arguments is told
 * "Invalid arguments.".
 */
const MISTAKE =
  /(Type|Reference|Range|Syntax|Sqlite|Assertion|NotFound|HierarchyRequest)Error: (?!fetch failed|terminated|Failed to fetch)|MaxListenersExceeded|UnhandledPromiseRejection|React error|error occurred in|has been destroyed|handler for '[^']+': Error: Invalid (?!arguments?\.)/;

/** In Electron a page ends with its application. The stand-in's may still ask it something. */
const OUTLIVED = /'XMLHttpRequest': Failed to load '[^']*\/ask\//;

const FAILED_REQUEST = /^Error occurred in handler for '([^']+)'/;
/** Screens ask again for what has failed, but with a rest. On a bad day some request fails two hundred times. */
const MOST_FAILURES = 1_000;

interface Fault {
  what: string;
  times: number;
  /** What was done, or else what was written. */
  before: string[];
}

export function createFaults(folder: string) {
  const faults = new Map<string, Fault>();
  const lastDeeds: string[] = [];
  const failures = new Map<string, number>();

  /** Answers once the page, if one is given, was taken a picture of. */
  async function add(what: string, page?: Page | null, before: string[] = [...lastDeeds]): Promise<void> {
    const known = faults.get(what);
    if (known) {
      known.times++;
      return;
    }
    const picture = join(folder, `${faults.size + 1}.png`);
    faults.set(what, { what, times: 1, before });
    writeDown(`FAULT ${faults.size}: ${what}`);
    await page?.screenshot({ path: picture, timeout: 10_000 }).catch(() => {});
  }

  function writeDown(deed: string): string {
    const line = `${new Date().toISOString().slice(11, 19)} ${deed}`;
    appendFileSync(join(folder, 'deeds.txt'), `${line}\n`);
    return line;
  }

  function countFailure(request: string): void {
    const times = (failures.get(request) ?? 0) + 1;
    failures.set(request, times);
    if (times === MOST_FAILURES) void add(`The pages ask again and again for what fails: ${request}`);
  }

  function followPage(page: Page): void {
    page.on('crash', () => add(`A page crashed: ${page.url()}`));
  }

  return {
    add,
    note(deed: string): void {
      lastDeeds.push(writeDown(deed));
      if (lastDeeds.length > DEEDS_SHOWN) lastDeeds.shift();
    },
    follow({ desktop }: RunningApplication): void {
      const context: BrowserContext = desktop.context();
      for (const page of context.pages()) followPage(page);
      context.on('page', followPage);
      context.on('weberror', (failure) => {
        const { stack, message } = failure.error();
        if (OUTLIVED.test(message)) return;
        add(`Unhandled in ${placeOf(failure.page())}: ${stack || message}`, failure.page());
      });
      context.on('console', (message) => {
        if (message.type() === 'error' && MISTAKE.test(message.text()))
          add(`Written in ${placeOf(message.page())}: ${message.text()}`, message.page());
      });
    },
    /** Keeps the core's log, and looks for mistakes in it. */
    readLog(log: string): void {
      appendFileSync(join(folder, 'log.txt'), log);
      const lines = log.split('\n');
      for (const [place, line] of lines.entries()) {
        if (MISTAKE.test(line)) void add(`The core wrote: ${line}`, null, lines.slice(place - 3, place + 9));
        const [, failed] = FAILED_REQUEST.exec(line) ?? [];
        if (failed !== undefined) countFailure(failed);
      }
    },
    /** Answers whether there was none. */
    report(): boolean {
      for (const { what, times, before } of faults.values()) {
        console.log(`\nFAULT, ${times} times: ${what}\n  after\n  ${before.join('\n  ')}`);
      }
      console.log(faults.size > 0 ? `\n${faults.size} faults` : 'Nothing went wrong.');
      return faults.size === 0;
    },
  };
}

function placeOf(page: Page | null): string {
  return page?.url().replace(/.*\/pages\//, '') ?? 'a page';
}

export type Faults = ReturnType<typeof createFaults>;
