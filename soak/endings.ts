/** How a page or the whole application ends while somebody writes. */
import { setTimeout } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { APP_LANGUAGES } from '../catalogs/languages.ts';
import { speak } from '../e2e/person.ts';
import type { Day } from './day.ts';
import { processesOf } from './processes.ts';
import { textsOf } from './way-in.ts';

const ENDED_WITHIN_MS = 60_000;

export interface Ending {
  name: string;
  end: (day: Day, window: Page) => Promise<unknown>;
  isCrash?: true;
  /** Windows' users are asked first, and agree that what they are saying is dropped. */
  dropsSpeechOn?: Day['platform'];
}

export const ENDINGS: Ending[] = [
  { name: 'the application is killed', end: ({ application }) => application.kill(), isCrash: true },
  { name: 'she quits', end: quit, dropsSpeechOn: 'win32' },
  { name: 'the computer shuts down', end: shutDown },
];

/** Her window is loaded again. */
export const NEW_LANGUAGE: Ending = {
  name: 'she takes another language',
  async end({ dice }, window) {
    const shown = await window.evaluate(() => document.documentElement.lang);
    // The language shown is left out of the draw, so that each choice is a change; `en-US` is
    // taken only if nothing is left to draw from.
    await speak(window, dice.pick(APP_LANGUAGES.filter((language) => language !== shown)) ?? 'en-US');
  },
};

export async function quit(day: Day, window: Page): Promise<void> {
  const { application } = day;
  const t = await textsOf(window);
  // Not awaited, because the button below may have to be pressed before anything ends. Whether it
  // has ended is read from `exited`; if no such button appears, the failed press is swallowed and
  // counts for nothing.
  void application.control('quit');
  const stopAndQuit = application.desktop.getByRole('button', { name: t('dialogs.stop-quit') });
  // A menu that was left open may lie over it.
  stopAndQuit.dispatchEvent('click', {}, { timeout: ENDED_WITHIN_MS }).catch(() => {});
  await waitForEnd(day, 'The application does not quit.');
}

async function shutDown(day: Day): Promise<void> {
  void day.application.control('shutDown');
  await waitForEnd(day, 'The application keeps the computer from shutting down.');
}

/**
 * A late end does not throw: it becomes a fault with a picture of the desktop, and the caller goes
 * on.
 */
async function waitForEnd({ application, faults, home }: Day, complaint: string): Promise<void> {
  const hasGone = application.exited.then(() => true);
  // Gives false after the minute; `ref: false` keeps a timer that lost the race from holding the
  // soak's own process open.
  const late = setTimeout(ENDED_WITHIN_MS, false, { ref: false });
  if (await Promise.race([hasGone, late])) return;
  // Noted before the fault is added, since `add` copies the last deeds at once: that way the
  // remaining processes stand in its report.
  for (const { command } of processesOf(home)) faults.note(`  still there: ${command}`);
  await faults.add(complaint, application.desktop);
}
