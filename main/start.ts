/**
 * Where the application is put together. Every long-lived service is built here, once, each from what it is
 * handed; nothing else knows two of them. Read it from top to bottom and you know the application.
 *
 * Services may be handed functions that reach others built further down: they keep them, and call none while
 * they are being built.
 */
import { join } from 'node:path';
import { app, dialog, ipcMain, safeStorage, shell } from 'electron';
import { chooseLanguage, language } from '../catalogs/app-language.ts';
import { chosenAppLanguage } from '../catalogs/languages.ts';
import type { Environment } from './account/build-settings.ts';
import { createPageProfile } from './account/profile/page-profile.ts';
import { settledAccount, signedInAccount } from './account/sign-in/signed-in-account.ts';
import { createPageAutomations } from './agents/page-automations.ts';
import { network } from './base/network.ts';
import { createRecordFile } from './base/record-file.ts';
import { schedule } from './base/schedule.ts';
import { untraced } from './base/trace.ts';
import { noTraceHeaders, withTracePropagation } from './base/trace-headers.ts';
import { createSenderCheck, type PageLocation } from './bridge/sender-check.ts';
import { registerIpcHandlers } from './bridge/switchboard.ts';
import { PAGE_FACTS } from './bridge/tables/page-facts.ts';
import type { Analytics } from './shell/analytics/analytics.ts';
import { productObservationReceiver } from './shell/analytics/observation-receiver.ts';
import { DOCS_ORIGIN } from './shell/guide/guide-site.ts';
import { createGuideWindow } from './shell/guide/guide-window.ts';
import { showDevelopmentIcon } from './shell/life/dock-icon.ts';
import { createMeetingEndWait } from './shell/life/meeting-end-wait.ts';
import { createQuestionBox } from './shell/life/question.ts';
import { createSignInReaction } from './shell/life/sign-in-reaction.ts';
import { createBeforeSignOut } from './shell/life/sign-out.ts';
import { keepLogFile } from './shell/logs/log-file.ts';
import type { RecentErrors } from './shell/logs/recent-errors.ts';
import { createWhatsNew } from './shell/news/release-feed.ts';
import { keptLanguage } from './shell/settings/general-settings.ts';
import { isThanksgivingRegion, systemRegion } from './shell/system-clock.ts';
import { wireAccount } from './wiring/wire-account.ts';
import { createApplicationBadge, wireAttention } from './wiring/wire-attention.ts';
import { wireFeatures } from './wiring/wire-features.ts';
import { wireLinks } from './wiring/wire-links.ts';
import { wireMenus } from './wiring/wire-menus.ts';
import { wirePersonal } from './wiring/wire-personal.ts';
import { wireEnd, wireQuit } from './wiring/wire-quit.ts';
import { wireSettings } from './wiring/wire-settings.ts';
import { wireSharing } from './wiring/wire-sharing.ts';
import { wireStores } from './wiring/wire-stores.ts';
import { wireTray } from './wiring/wire-tray.ts';
import { wireUsage } from './wiring/wire-usage.ts';
import { wireWindows } from './wiring/wire-windows.ts';

export interface Launch {
  target: Environment;
  location: PageLocation;
  appUserModelId: string;
  /** What the application was built from, where the build knows it. */
  commit?: string;
  analytics: Analytics;
  recentErrors: RecentErrors;
}

export function start(launch: Launch): void {
  const { target, location, appUserModelId, commit, analytics, recentErrors } = launch;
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
    fetch: withTracePropagation(network.fetch, target.apiUrl, noTraceHeaders),
    secureStorage: safeStorage,
    ready: app.whenReady(),
    beforeSignOut: () => beforeSignOut(),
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
    senderExists: (pageId) => windows.windowOf(pageId) !== undefined,
    focused: (pageId) => windows.isWorkedIn(pageId),
  });
  coreUsage.resume();
  const ask = createQuestionBox(dialog);
  const beforeSignOut = createBeforeSignOut({
    ask,
    outbox,
    mint: () => auth.getSessionToken(),
    meetingEnds: createMeetingEndWait(schedule),
  });
  const accountId = signedInAccount(auth);
  const identifyAccount = settledAccount(auth);
  const usage = wireUsage({ analytics, generation, accountId, inFront: () => windows.areWorkedIn() });

  // What is remembered of the account, and what it may use
  const { learn, threadOrder, announcements, cache } = wirePersonal({
    environment: target.name,
    inUserData,
    api,
    auth,
    accountId,
    identifyAccount,
    generation,
    localData,
    learnChanged: (state) => windows.send('learnChanged', state),
    threadOrderChanged: (order) => windows.send('threadOrderChanged', order),
    announcementsChanged: () => features.push(),
  });
  const features = wireFeatures({
    api,
    generation,
    localData,
    announcements,
    syncMeeting: (available) => shortcuts.syncMeeting(available),
    experimentsChanged: (state) => windows.send('experimentsChanged', state),
    needsYou: { refreshSettings: () => attention.needsYou.refreshSettings() },
    refreshMenus: () => menus.refreshMenus(),
  });

  // The shell
  const badge = createApplicationBadge(platform);
  const windows = wireWindows({
    platform,
    inUserData,
    location,
    isQuitting: () => life?.quitGuard.isQuitting() ?? false,
    signedIn: () => reaction.signedIn(),
    taskbarBadge: badge,
    experiments: features,
    needsYou: { refreshSettings: () => attention.needsYou.refreshSettings() },
  });
  const attention = wireAttention({
    inUserData,
    windows,
    signedIn: () => reaction.signedIn(),
    api,
    accountId,
    experiments: features.experiments,
    badge,
    refreshMenus: () => menus.refreshMenus(),
    notificationsChanged: () => general.changed(),
  });
  const tray = wireTray({
    platform,
    inUserData,
    windows,
    refreshMenus: () => menus.refreshMenus(),
    needsYou: attention.needsYou.count,
    openConversation: attention.openThread,
    shortcuts: () => shortcuts,
  });
  const menus = wireMenus({
    platform,
    windows,
    updater: () => life?.updater,
    tovraConnected: () => features.tovraAccess.state() === 'connected',
    needsYou: attention.needsYou,
    tray,
  });
  const guideWindow = createGuideWindow({
    origin: DOCS_ORIGIN[target.name],
    sessionToken: () => auth.getSessionToken({ forceRefresh: true }),
    log: console,
  });
  const { general, shortcuts, ...loginItem } = wireSettings({
    platform,
    inUserData,
    prefs,
    commit,
    windows,
    refreshMenus: menus.refreshMenus,
    updater: () => life?.updater,
    guideWindow,
    notificationsRefused: attention.notificationsRefused,
  });
  const { recapShare, reportProblem } = wireSharing({
    platform,
    windowOf: windows.windowOf,
    openMenu: menus.openMenu,
    recentErrors,
    fetch: network.fetch,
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
    reportProblem,
    auth,
    experiments: features,
    needsYou: attention.pageNeedsYou,
    presence: attention.presence,
    automations: createPageAutomations({ api, unreadAmong: async () => [] }),
    weeklyLetter: api,
    suggestions: attention.pageSuggestions,
    whatsNew: {
      ...createWhatsNew({ environment: target.name, fetch: network.fetch }),
      markSeen: announcements.markSeen,
    },
    cache,
    learn,
    threadOrder,
    general,
    profile: createPageProfile({ auth, api }),
    activity: { shareRecap: recapShare.share },
    layout: menus.pageLayout,
    windows: menus.pageWindows,
    openExternal: (link) => shell.openExternal(link),
    openGuide: guideWindow.open,
  });

  // What follows the sign-in, before the links that wait for it
  const reaction = createSignInReaction({
    coreUsage,
    identifyAccount,
    refreshMenus: menus.refreshMenus,
    authChanged: (state) => windows.send('authChanged', state),
    needsYou: attention.needsYou,
    refreshFeatures: features.push,
    experiments: features,
    learn: { read: learn.get },
    localData,
    windows: windows.manager,
    guideWindow,
  });
  auth.onChange(reaction.react);
  auth.onAccountLearned(() => void identifyAccount());
  const links = wireLinks({ platform, auth, api, generation, ask, show: windows.showMainWindow });

  // Every window may be closed: the application stays in the tray
  app.on('window-all-closed', () => undefined);
  wireEnd({ coreUsage, usage, shortcuts, quitting: () => life });

  let life: ReturnType<typeof wireQuit> | undefined;
  void app.whenReady().then(async () => {
    links.openFirst();
    features.syncMeetingShortcut();
    general.start();
    if (!app.isPackaged) showDevelopmentIcon();
    loginItem.enableLoginItemOnce();
    life = wireQuit({
      platform,
      appUserModelId,
      auth,
      analytics,
      ask,
      signedIn: reaction.signedIn,
      busyReasons: () => [],
      hideWindows: windows.hideWindows,
      showGeneralSettings: () => windows.navigate('settings-general'),
      report: () => undefined,
    });
    life.updater.onChange(() => {
      menus.refreshMenus();
      general.changed();
    });
    tray.open(life.sessionEndWindow);
    menus.refreshMenus();

    // An unreadable credential is no reason for an application that seems dead.
    await auth.init().catch((failure) => console.error('[auth] cannot restore the sign-in:', failure));
    app.on('activate', windows.showMainWindow);
    if (!loginItem.openedAtLogin()) windows.manager.restore();
    links.start();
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
