/**
 * Where the application is put together. Every long-lived service is built here, once, each from what it is
 * handed; nothing else knows two of them. Read it from top to bottom and you know the application.
 *
 * Services may be handed functions that reach others built further down: they keep them, and call none while
 * they are being built.
 */
import { join } from 'node:path';
import { app, BrowserWindow, ipcMain, safeStorage } from 'electron';
import { chooseLanguage, language } from '../catalogs/app-language.ts';
import { chosenAppLanguage } from '../catalogs/languages.ts';
import type { Environment } from './account/build-settings.ts';
import { settledAccount, signedInAccount } from './account/signed-in-account.ts';
import { untraced } from './account/trace.ts';
import { wireAccount } from './account/wire-account.ts';
import { wireStores } from './account/wire-stores.ts';
import { createSenderCheck, type PageLocation } from './bridge/sender-check.ts';
import { registerIpcHandlers } from './bridge/switchboard.ts';
import { PAGE_FACTS } from './bridge/tables/page-facts.ts';
import type { Analytics } from './shell/analytics/analytics.ts';
import { productObservationReceiver } from './shell/analytics/observation-receiver.ts';
import { keptLanguage } from './shell/general-settings.ts';
import { keepLogFile } from './shell/log-file.ts';
import { enableLoginItemOnce, loginItemSwitch, openedAtLogin } from './shell/login-item.ts';
import { network } from './shell/network.ts';
import { createRecordFile } from './shell/record-file.ts';
import { createSignInReaction } from './shell/sign-in-reaction.ts';
import { isThanksgivingRegion, systemRegion } from './shell/system-clock.ts';
import { wireGeneral } from './shell/wire-general.ts';
import { wireEnd, wireOpenLinks, wireQuit, wireSignOut, wireUsage } from './shell/wire-lifecycle.ts';
import { wireMenus } from './shell/wire-menus.ts';
import { wireWindows } from './shell/wire-windows.ts';

export interface Launch {
  target: Environment;
  location: PageLocation;
  appUserModelId: string;
  /** What the application was built from, where the build knows it. */
  commit?: string;
  analytics: Analytics;
}

export function start({ target, location, appUserModelId, commit, analytics }: Launch): void {
  const { platform } = process;
  const inUserData = (...path: string[]) => join(app.getPath('userData'), ...path);

  // What everything else speaks through
  keepLogFile(inUserData('logs', 'main.log'), console);
  const prefs = createRecordFile(inUserData('general.json'), isPreference);
  chooseLanguage(chosenAppLanguage(keptLanguage(prefs), app.getPreferredSystemLanguages()));
  answerPageFacts(isThanksgivingRegion(systemRegion(platform, app.getLocaleCountryCode())));

  // The account
  const { vault, generation, auth, api } = wireAccount({
    target,
    platform,
    inUserData,
    network,
    secureStorage: safeStorage,
    ready: app.whenReady(),
    beforeSignOut: () => signOut.beforeSignOut(),
    returnedFromBrowser: () => windows.bringForward(),
  });
  const { localData, outbox, coreUsage } = wireStores({
    environment: target.name,
    platform,
    inUserData,
    secureStorage: safeStorage,
    vault,
    auth,
    api,
    trace: untraced,
    report: () => undefined,
    senderExists: (pageId) => windowOfPage(pageId) !== undefined,
    focused: (pageId) => isInFront(windowOfPage(pageId)),
  });
  coreUsage.resume();
  const signOut = wireSignOut({ outbox, mint: () => auth.getSessionToken() });
  const accountId = signedInAccount(auth);
  const identifyAccount = settledAccount(auth);
  const usage = wireUsage({
    analytics,
    generation,
    accountId,
    isMainWindow: (window) => windows.windowOf(window.webContents.id) !== undefined,
  });

  // The shell
  const windows = wireWindows({
    platform,
    inUserData,
    location,
    isQuitting: () => life?.quitGuard.isQuitting() ?? false,
    signedIn: () => reaction.signedIn(),
  });
  const menus = wireMenus({ platform, windows, updater: () => life?.updater });
  const { general, shortcuts } = wireGeneral({
    platform,
    prefs,
    commit,
    windows,
    refreshMenus: menus.refreshMenus,
    updater: () => life?.updater,
  });

  // What pages may ask
  registerIpcHandlers(ipcMain, {
    isTrustedSender: createSenderCheck(location),
    productAnalytics: productObservationReceiver({
      context: coreUsage.context,
      generation,
      account: accountId,
      analytics,
      visits: outbox.open,
    }),
    coreUsage,
    auth,
    general,
    layout: menus.pageLayout,
    windows: menus.pageWindows,
  });

  // What follows the sign-in, before the links that wait for it
  const reaction = createSignInReaction({
    coreUsage,
    identifyAccount,
    refreshMenus: menus.refreshMenus,
    authChanged: (state) => windows.send('authChanged', state),
    localData,
    windows: windows.windows,
  });
  auth.onChange(reaction.react);
  auth.onAccountLearned(() => void identifyAccount());
  const links = wireOpenLinks({ platform, auth, api, generation, show: windows.showMainWindow });

  // Every window may be closed: the application stays in the tray
  app.on('window-all-closed', () => undefined);
  wireEnd({ coreUsage, usage, analytics, shortcuts: { release: shortcuts.dispose }, quitting: () => life });

  let life: ReturnType<typeof wireQuit> | undefined;
  void app.whenReady().then(async () => {
    links.openFirst();
    general.start();
    enableLoginItemOnce({
      isPackaged: app.isPackaged,
      platform,
      exePath: app.getPath('exe'),
      markerPath: inUserData('login-item-enabled'),
      set: loginItemSwitch(app, platform).set,
    });
    life = wireQuit({
      platform,
      appUserModelId,
      auth,
      signedIn: reaction.signedIn,
      busyReasons: () => [],
      hideWindows: windows.hideWindows,
      showGeneralSettings: () => windows.navigate('settings-general'),
      report: () => undefined,
    });
    menus.refreshMenus();

    // An unreadable credential is no reason for an application that seems dead.
    await auth.init().catch((failure) => console.error('[auth] cannot restore the sign-in:', failure));
    app.on('activate', windows.showMainWindow);
    const { wasOpenedAtLogin } = app.getLoginItemSettings();
    const inBackground = openedAtLogin({ platform, processArguments: process.argv, wasOpenedAtLogin });
    if (!inBackground) windows.windows.restore();
    links.start();
  });
}

function isPreference(value: unknown): value is string | boolean {
  return typeof value === 'string' || typeof value === 'boolean';
}

function windowOfPage(pageId: number): BrowserWindow | undefined {
  return BrowserWindow.getAllWindows().find(({ webContents }) => webContents.id === pageId);
}

function isInFront(window: BrowserWindow | undefined): boolean {
  return Boolean(window?.isVisible() && !window.isMinimized() && window.isFocused());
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
