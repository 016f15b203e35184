/** What everything else speaks through: the log, the network, the language, the folder of this application's files. */
import { join } from 'node:path';
import { app, type BrowserWindow, dialog, ipcMain, systemPreferences } from 'electron';
import { chooseLanguage, language } from '../../catalogs/app-language.ts';
import { createDeviceWording } from '../../catalogs/device-wording.ts';
import { chosenAppLanguage } from '../../catalogs/languages.ts';
import type { Environment } from '../account/build-settings.ts';
import { createRecordFile } from '../base/record-file.ts';
import { schedule } from '../base/schedule.ts';
import { untraced } from '../base/trace.ts';
import type { PageLocation } from '../bridge/sender-check.ts';
import type { HourCycle } from '../bridge/tables/bridge-object.ts';
import { PAGE_FACTS } from '../bridge/tables/page-facts.ts';
import type { Analytics } from '../shell/analytics/analytics.ts';
import { createMeetingEndWait } from '../shell/life/meeting-end-wait.ts';
import { createQuestionBox } from '../shell/life/question.ts';
import { keepLogFile } from '../shell/logs/log-file.ts';
import type { RecentErrors } from '../shell/logs/recent-errors.ts';
import { keptLanguage } from '../shell/settings/general-settings.ts';
import { createHourCycle, isThanksgivingRegion, systemRegion } from '../shell/system-clock.ts';
import { wireNetwork } from './wire-network.ts';

/** What the process has settled before any service exists. */
export interface Launch {
  target: Environment;
  location: PageLocation;
  appUserModelId: string;
  /** What the application was built from, where the build knows it. */
  commit?: string;
  analytics: Analytics;
  recentErrors: RecentErrors;
}

export function wireBasics(launch: Launch, belowQuestion: () => BrowserWindow | undefined) {
  const { platform } = process;
  const inUserData = (...path: string[]) => join(app.getPath('userData'), ...path);

  keepLogFile(inUserData('logs', 'main.log'), console);
  const prefs = createRecordFile(inUserData('general.json'), isPreference);
  wireNetwork(launch.target.apiUrl, prefs);
  chooseLanguage(chosenAppLanguage(keptLanguage(prefs), app.getPreferredSystemLanguages()));
  const hourCycle = createHourCycle(platform, (key) => systemPreferences.getUserDefault(key, 'boolean'));
  answerPageFacts(isThanksgivingRegion(systemRegion(platform, app.getLocaleCountryCode())), hourCycle.last);

  return {
    ...launch,
    platform,
    inUserData,
    prefs,
    hourCycle,
    apiUrl: launch.target.apiUrl,
    wording: createDeviceWording({ windows: platform === 'win32', language: () => language }),
    ask: createQuestionBox(dialog, belowQuestion),
    meetingEnds: createMeetingEndWait(schedule),
    trace: untraced,
    /** No service for crash reports is configured. */
    report: (_problem: string) => undefined,
  };
}

function isPreference(value: unknown): value is string | boolean {
  return typeof value === 'string' || typeof value === 'boolean';
}

/** What a page asks while it loads, before any of its own code runs. */
function answerPageFacts(thanksgivingRegion: boolean, hourCycle: () => HourCycle | undefined): void {
  let firstPage = true;
  ipcMain.on(PAGE_FACTS.language, (event) => {
    event.returnValue = language;
  });
  ipcMain.on(PAGE_FACTS.firstPage, (event) => {
    event.returnValue = firstPage;
    firstPage = false;
  });
  ipcMain.on(PAGE_FACTS.hourCycle, (event) => {
    event.returnValue = hourCycle();
  });
  ipcMain.on(PAGE_FACTS.thanksgivingRegion, (event) => {
    event.returnValue = thanksgivingRegion;
  });
}
