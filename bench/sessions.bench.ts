/*
 * Opens the application once on an account of 10,000 sessions and puts two loads on its page:
 * wheel scrolling through the list, then a live meeting of 4,000 lines whose unfinished words keep
 * changing. `measureAll` signs in, waits for the full list and for the page to come to rest, and
 * hands the same window to both measurements. Both benchmarks read from that one shared run,
 * whichever is asked first. Each figure is the median, over several rounds, of the longest script
 * in a frame.
 */
import type { Page } from 'playwright-core';
import { mainWindow, signIn } from '../e2e/person.ts';
import { leavingOutSameLines } from '../main/bridge/live-meeting-crossing.ts';
import type { LiveLine, LiveMeeting } from '../main/live/live-meeting.ts';
import { type RunningApplication, startApplication } from '../standins/desktop/driver/driver.ts';
import { large } from '../standins/services/accounts/large.ts';
import { startServices } from '../standins/services/services.ts';
import type { Benchmark } from './benchmark.ts';
import { median, SCRIPT_MS, untilAtRest, workOfFrames } from './page-work.ts';

const SESSIONS = 10_000;
const LINES = 4000;
/** As many as come in a second. */
const GREY_WORDS = 5;
const ROUNDS = 5;
const SYNC_MS = 600_000;

const WORDS = 'we could ask the harbour first whether they would rather have it in spring'.split(' ');

async function measureAll() {
  const account = large(Date.now(), { sessions: SESSIONS, chats: 0, todos: 0, files: 0 });
  const services = await startServices({ account });
  const application = await startApplication({ services: services.origin, platform: 'darwin' });
  try {
    const window = await mainWindow(application);
    await signIn(window);
    await window.getByRole('navigation').getByRole('button', { name: 'Sessions' }).first().click();
    // A row that gives 10,000 as the size of its set shows that the page knows of the whole list,
    // wherever in it that row stands.
    const last = `[aria-setsize="${SESSIONS}"]`;
    await window.locator(last).first().waitFor({ timeout: SYNC_MS });
    await untilAtRest(window);
    // Fields are evaluated in order, so the scrolling is over before `listening` brings a live
    // meeting to the same page.
    return { scroll: await scrolling(window), live: await listening(application, window) };
  } finally {
    await application.stop();
    await services.stop();
  }
}

/** Of each round, after one in which the browser compiles what it runs; and of those the usual one. */
async function worstFrame(window: Page, act: () => Promise<unknown>): Promise<number> {
  const worst: number[] = [];
  for (let round = 0; round <= ROUNDS; round++) {
    const { script } = await workOfFrames(window, act);
    if (round > 0) worst.push(Math.max(...script));
  }
  return median(worst);
}

async function scrolling(window: Page): Promise<number> {
  await window.getByRole('listbox', { name: 'Sessions' }).hover();
  return worstFrame(window, async () => {
    // 30 turns of 700 pixels ask for 21,000 pixels a round, and each round goes on from where the
    // one before stopped.
    for (let turn = 0; turn < 30; turn++) {
      await window.mouse.wheel(0, 700);
      await nextFrame(window);
    }
  });
}

/** The fourth hour of a meeting, with its transcript in sight. */
async function listening({ control }: RunningApplication, window: Page): Promise<number> {
  const crossing = leavingOutSameLines();
  // Built once and passed again with every message, so that between two calls of `tell` only the
  // partial text differs.
  const lines = Array.from({ length: LINES }, (_, number) => lineOf(number));
  const tell = (fields: Partial<LiveMeeting>) =>
    control('tellPage', window.url(), 'liveMeetingChanged', crossing({ ...MEETING, lines, ...fields }));

  await tell({});
  await window.getByRole('button', { name: /^Zoom · / }).click();
  await window.getByRole('tab', { name: 'Transcript' }).click();
  await window.getByRole('button', { name: 'Scroll to the latest' }).click();
  const transcript = window.getByRole('region', { name: 'Transcript' });
  await transcript.getByText(`Line ${LINES - 1}.`).waitFor();
  await tell({ partial: WORDS.join(' ') });
  await transcript.getByText(WORDS.join(' '), { exact: true }).waitFor();
  return worstFrame(window, async () => {
    for (let heard = 1; heard <= GREY_WORDS; heard++) {
      // 2, 4, 6, 8 and then 10 words. The next round begins at 2 again, so the text also shrinks
      // once a round.
      await tell({ partial: WORDS.slice(0, 2 * heard).join(' ') });
      await nextFrame(window);
    }
  });
}

const MEETING: LiveMeeting = {
  meetingId: 'm',
  appName: 'Zoom',
  startedAt: new Date(Date.now() - 4 * 3_600_000).toISOString(),
  state: 'live',
  paused: false,
  pausedMs: 0,
  lines: [],
  partial: '',
  notes: 'Ask the harbour first.\n'.repeat(2000),
  notesRev: 1,
  liveText: true,
};

function lineOf(number: number): LiveLine {
  // A line every 3.6 seconds: the last, number 3999, starts at 14,396,400 ms, just inside the four
  // hours that `MEETING` has been running.
  const startMs = number * 3600;
  const text = `Line ${number}. ${WORDS.slice(0, 3 + (number % 11)).join(' ')}`;
  return {
    id: `l${number}`,
    who: number % 3 ? `Speaker ${number % 3}` : 'You',
    text,
    startMs,
    endMs: startMs + 3000,
  };
}

function nextFrame(window: Page): Promise<void> {
  return window.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve))));
}

let measured: ReturnType<typeof measureAll> | undefined;
const measure = () => {
  // The promise is kept, not its figures, so a second caller joins a run still under way, and a
  // failed run fails both benchmarks.
  measured ??= measureAll();
  return measured;
};

export const benchmarks: Benchmark[] = [
  {
    name: 'milliseconds of script in a frame while 10,000 sessions scroll',
    limit: SCRIPT_MS,
    run: async () => (await measure()).scroll,
  },
  {
    name: 'milliseconds of script in a frame while a meeting of 4,000 lines gets words',
    limit: SCRIPT_MS,
    run: async () => (await measure()).live,
  },
];
