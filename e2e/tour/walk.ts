/** One walk through places of the application, on the example account. */
import type { Page } from 'playwright-core';
import type { AppLanguage } from '../../catalogs/languages.ts';
import { createTranslator } from '../../catalogs/translator.ts';
import type { PlayedPlatform } from '../../standins/desktop/computer/platform.ts';
import type { RunningApplication } from '../../standins/desktop/driver/driver.ts';
import type { Services } from '../../standins/services/services.ts';
import { EMAILED_CODE } from '../../standins/services/sign-in/emailed-code.ts';
import { accountOf, MIKA, mainWindow } from '../person.ts';
import type { Stop, Visit } from './stop.ts';

export interface Tour {
  application: RunningApplication;
  services: Services;
  platform: PlayedPlatform;
  language: AppLanguage;
  size: { width: number; height: number };
  stops: Stop[];
}

export type Colours = 'light' | 'dark';

/** Every stop is looked at twice, in light and in dark: first in the colours that the last one has left. */
export async function walk(
  { application, services, platform, language, size, stops }: Tour,
  look: (stop: Stop, page: Page, colours: Colours) => Promise<void>,
): Promise<void> {
  const window = await mainWindow(application);
  await application.control('resize', window.url(), size);
  const visit = { application, services, window, t: createTranslator(language) };
  let colours: Colours = 'light';
  let isSignedIn = false;

  for (const stop of stops.filter(({ only = platform }) => only === platform)) {
    if (!stop.signedOut && !isSignedIn) await signIn(visit);
    isSignedIn ||= !stop.signedOut;
    const page = await stop.reach(visit);
    await atRest(page, colours);
    await look(stop, page, colours);
    colours = colours === 'light' ? 'dark' : 'light';
    await application.control('change', { dark: colours === 'dark' });
    await atRest(page, colours);
    await look(stop, page, colours);
    await stop.leave?.(visit);
  }
}

export async function signIn(visit: Visit, email = MIKA, name?: string): Promise<void> {
  await enterCode(visit, email);
  await accountOf(visit.window, name).waitFor();
}

export async function enterCode({ window, t }: Visit, email: string): Promise<void> {
  await window.getByLabel(t('sign-in.email')).fill(email);
  await window.keyboard.press('Enter');
  await window.getByRole('heading', { name: t('sign-in.check-email') }).waitFor();
  await window.getByRole('textbox').first().click();
  await window.keyboard.type(EMAILED_CODE);
}

/** What turns or pulses for ever, or follows a scroll position and has no time, is not waited for. */
async function atRest(page: Page, colours: Colours): Promise<void> {
  await page.waitForFunction(
    (wanted) =>
      matchMedia(`(prefers-color-scheme: ${wanted})`).matches &&
      document.fonts.status === 'loaded' &&
      // One that is only about to move has no animations yet.
      !document.documentElement.matches(':active-view-transition') &&
      // The shape of what is still on its way.
      !document.querySelector('[role="progressbar"][data-kind]') &&
      document.getAnimations().every(({ playState, effect }) => {
        const lastsMs = Number(effect?.getComputedTiming().endTime);
        return playState !== 'running' || Number.isNaN(lastsMs) || lastsMs > 2000;
      }),
    colours,
  );
}
