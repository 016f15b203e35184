/**
 * Where the application is put together. Every long-lived service is built here, once, each from what it is
 * handed; nothing else knows two of them. Read it from top to bottom and you know the application.
 *
 * Services may be handed functions that reach others built further down: they keep them, and call none while
 * they are being built.
 */
import { join } from 'node:path';
import { app, ipcMain, safeStorage, systemPreferences } from 'electron';
import { chooseLanguage, language } from '../catalogs/app-language.ts';
import { chosenAppLanguage, isLanguageChoice } from '../catalogs/languages.ts';
import type { Environment } from './account/build-settings.ts';
import { wireAccount } from './account/wire-account.ts';
import { createSenderCheck, type PageLocation } from './bridge/sender-check.ts';
import { registerIpcHandlers } from './bridge/switchboard.ts';
import { PAGE_FACTS } from './bridge/tables/page-facts.ts';
import { keepLogFile } from './shell/log-file.ts';
import { adaptWindow, createMainWindow, type MainWindow } from './shell/main-window.ts';
import { network } from './shell/network.ts';
import { bridgeScript } from './shell/page-location.ts';
import { createRecordFile } from './shell/record-file.ts';
import { isThanksgivingRegion, systemHourCycle, systemRegion } from './shell/system-clock.ts';

export interface Launch {
  target: Environment;
  location: PageLocation;
}

export function start({ target, location }: Launch): void {
  const { platform } = process;
  const inUserData = (...path: string[]) => join(app.getPath('userData'), ...path);

  keepLogFile(inUserData('logs', 'main.log'), console);
  const preferences = createRecordFile(inUserData('general.json'), isPreference);
  const choice = preferences.get('language');
  chooseLanguage(
    chosenAppLanguage(isLanguageChoice(choice) ? choice : 'system', app.getPreferredSystemLanguages()),
  );
  answerPageFacts(isThanksgivingRegion(systemRegion(platform, app.getLocaleCountryCode())));

  const { auth } = wireAccount({
    target,
    platform,
    inUserData,
    network,
    secureStorage: safeStorage,
    ready: app.whenReady(),
    returnedFromBrowser: () => showMainWindow(),
  });

  let window: MainWindow | undefined;
  function showMainWindow(): void {
    if (!window || window.isDestroyed()) {
      const hourCycle = systemHourCycle(platform, (key) => systemPreferences.getUserDefault(key, 'boolean'));
      window = adaptWindow(
        createMainWindow({ platform, bridgeScript: bridgeScript('main-window'), hourCycle, location }),
      );
    }
    window.show();
    window.focus();
  }

  registerIpcHandlers(ipcMain, { isTrustedSender: createSenderCheck(location), auth });

  auth.onChange((state) => window?.send('authChanged', state));
  app.on('second-instance', showMainWindow);
  app.on('window-all-closed', () => undefined);

  void app.whenReady().then(async () => {
    await auth.init().catch((failure) => console.error('[auth] cannot restore the sign-in:', failure));
    app.on('activate', showMainWindow);
    showMainWindow();
  });
}

function isPreference(value: unknown): value is string | boolean {
  return typeof value === 'string' || typeof value === 'boolean';
}

/** What a main window's page asks while it loads, before any of its own code runs. */
function answerPageFacts(thanksgivingRegion: boolean): void {
  let firstPage = true;
  ipcMain.on(PAGE_FACTS.language, (event) => {
    event.returnValue = language;
  });
  ipcMain.on(PAGE_FACTS.firstPage, (event) => {
    event.returnValue = firstPage;
    firstPage = false;
  });
  ipcMain.on(PAGE_FACTS.thanksgivingRegion, (event) => {
    event.returnValue = thanksgivingRegion;
  });
}
