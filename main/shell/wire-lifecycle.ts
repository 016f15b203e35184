/**
 * How the application's life is tied to the platform and to the account: who uses it, links into it, its updates,
 * its sign-outs and its end. Services that a computer may not have are optional.
 */
import { app, BrowserWindow, dialog, powerMonitor } from 'electron';
import type { QuarroApi } from '../account/back-end/back-end-client.ts';
import type { AuthService } from '../account/sign-in/sign-in-service.ts';
import { createActiveUsage } from './analytics/active-usage.ts';
import type { Analytics } from './analytics/analytics.ts';
import { createUsageSampler, type UsageSampler } from './analytics/usage-sampler.ts';
import { createMeetingEndWait } from './meeting-end-wait.ts';
import { openLinkInArgv, openLinkScheme, parseOpenLink } from './open-link.ts';
import { createOpenLinks } from './open-links.ts';
import { createQuestionBox } from './question.ts';
import { createQuitGuard, type QuitGuard, type StopIntent } from './quit-guard.ts';
import { schedule } from './schedule.ts';
import { createSessionEndWindow } from './session-end-window.ts';
import { createBeforeSignOut, type SignOutDeps } from './sign-out.ts';
import { createStopQuestion } from './stop-question.ts';
import { createSwitchQuestion } from './switch-question.ts';
import { installBlocker } from './updates/install-blocker.ts';
import { registeredInstallFolder } from './updates/registered-install-folder.ts';
import { updateClient } from './updates/update-client.ts';
import { createUpdateWindow } from './updates/update-window.ts';
import { createUpdater, type Updater } from './updates/updater.ts';
import { type Step, withoutWaiting } from './without-waiting.ts';

const ask = createQuestionBox(dialog);

/** What stands before a sign-out, and the wait that an upload releases when a meeting's end has arrived. */
export function wireSignOut(account: Omit<SignOutDeps, 'ask' | 'meetingEnds'>) {
  const meetingEnds = createMeetingEndWait(schedule);
  return { meetingEnds, beforeSignOut: createBeforeSignOut({ ask, meetingEnds, ...account }) };
}

export interface UsageSurroundings {
  analytics: Analytics;
  generation: () => number;
  accountId: () => Promise<string | undefined>;
  isMainWindow: (window: BrowserWindow) => boolean;
  signInChanged?: () => void;
}

/** Measures from the start of the application to its very end, also past a quit that is called off. */
export function wireUsage(surroundings: UsageSurroundings): UsageSampler {
  const { analytics, generation, accountId, isMainWindow, signInChanged } = surroundings;
  const usage = createActiveUsage({
    emit(report, account) {
      const timestamp = Math.max(report.started_at_ms, report.ended_at_ms - 1);
      analytics.capture('app.active_usage', report, account, timestamp);
    },
    randomUUID: () => crypto.randomUUID(),
  });
  const sampler = createUsageSampler({
    usage,
    generation,
    accountId,
    signInChanged,
    inFront() {
      const window = BrowserWindow.getFocusedWindow();
      return window !== null && isMainWindow(window) && window.isVisible() && !window.isMinimized();
    },
    idleSeconds: () => powerMonitor.getSystemIdleTime(),
    now: Date.now,
    monotonic: () => performance.now(),
    schedule,
  });
  powerMonitor.on('suspend', sampler.suspend);
  powerMonitor.on('lock-screen', sampler.suspend);
  powerMonitor.on('resume', sampler.resume);
  powerMonitor.on('unlock-screen', sampler.resume);
  void app.whenReady().then(sampler.start);
  return sampler;
}

export interface LinkSurroundings {
  platform: string;
  auth: Pick<AuthService, 'getState' | 'onChange' | 'signOut'>;
  api: Pick<QuarroApi, 'compareOpenLink'>;
  generation: () => number;
  show: () => void;
}

/** To be called after whatever else follows the sign-in has been registered. */
export function wireOpenLinks({ platform, auth, api, generation, show }: LinkSurroundings) {
  const scheme = openLinkScheme(app.getName());
  const links = createOpenLinks({
    show,
    signedIn: () => auth.getState().status === 'signed_in',
    generation,
    compare: api.compareOpenLink,
    askToSwitch: createSwitchQuestion({ ask, getState: auth.getState }),
    signOut: auth.signOut,
  });

  auth.onChange(links.reconcile);
  app.on('second-instance', (_event, argv) => {
    const link = openLinkInArgv(argv, scheme);
    if (link) links.open(link);
    else show();
  });
  app.on('open-url', (event, url) => {
    event.preventDefault();
    const link = parseOpenLink(url, scheme);
    if (link) links.open(link);
  });
  if (platform === 'win32' && app.isPackaged) app.setAsDefaultProtocolClient(scheme);

  return {
    /** The link that started the application, which waits like any other until `start`. */
    openFirst() {
      const link = openLinkInArgv(process.argv, scheme);
      if (link) links.open(link);
    },
    start: links.start,
  };
}

/** The agents of this computer, as far as their work must end before the application does. */
export interface AgentDaemon {
  stopAll: (intent: StopIntent) => Promise<unknown>;
  /** Starts it again where it was stopped. */
  refresh: () => void;
  dispose: () => Promise<unknown>;
}

export interface QuitSurroundings {
  platform: string;
  /** The name under which the installer keeps this application. */
  appUserModelId: string;
  auth: Pick<AuthService, 'getSessionToken'>;
  signedIn: () => boolean;
  busyReasons: () => string[];
  hideWindows: () => void;
  /** Brings the General settings forward. */
  showGeneralSettings: () => void;
  report: (event: string) => void;
  core?: AgentDaemon;
  dictation?: { cancelAll: () => Promise<unknown> };
  connectorAuthorization?: { hasActive: () => boolean; shutdown: () => Promise<unknown> };
}

/** For when the platform is ready: the updater, and the guard that every quit has to pass. */
export function wireQuit(surroundings: QuitSurroundings) {
  const { platform, auth, core, dictation, connectorAuthorization } = surroundings;
  const quit = () => app.quit();

  const updater: Updater = createUpdater({
    platform,
    version: app.getVersion(),
    blocker: installBlocker({
      platform,
      isPackaged: app.isPackaged,
      appName: app.getName(),
      executable: app.getPath('exe'),
      installedFolder: () => registeredInstallFolder(surroundings.appUserModelId),
    }),
    client: updateClient,
    busyReasons: surroundings.busyReasons,
    prepareRestart: () => quitGuard.prepareUpdate(),
    restartAbandoned: () => core?.refresh(),
    feedback:
      platform === 'darwin'
        ? createUpdateWindow({
            restart: () => updater.restartWhenIdle(),
            quit: () => updater.quitToUpdate(),
            check: () => updater.checkManually(),
          })
        : undefined,
    showManualCheck: surroundings.showGeneralSettings,
    log: console,
    report: surroundings.report,
    signedIn: surroundings.signedIn,
    sessionToken: () => auth.getSessionToken({ forceRefresh: true }),
    quit,
    reopenAfterQuit: () => app.relaunch(),
    schedule,
  });
  const quitGuard: QuitGuard = createQuitGuard({
    exitCheck: updater.exitCheck,
    installOnExit: updater.installOnExit,
    confirmStop: createStopQuestion({
      platform,
      ask,
      updateReady: () => updater.state().status === 'ready',
      cancelRestart: updater.cancelRestart,
    }),
    async stopWork(intent) {
      if (platform === 'win32') await dictation?.cancelAll();
      await core?.stopAll(intent);
    },
    hideWindows: surroundings.hideWindows,
    quit,
    exit: () => app.exit(0),
    cleanup: () => Promise.all([core?.dispose(), connectorAuthorization?.shutdown()]),
    cleanupTimeoutMs: () => (connectorAuthorization?.hasActive() ? BROWSER_CLEANUP_MS : undefined),
    schedule,
  });

  app.on('before-quit', quitGuard.onBeforeQuit);
  powerMonitor.on('resume', updater.check);
  powerMonitor.on('shutdown', quitGuard.onSystemShutdown);
  const sessionEndWindow =
    platform === 'win32' ? createSessionEndWindow(quitGuard.onSystemShutdown) : undefined;
  return { updater, quitGuard, sessionEndWindow };
}

/** An authorization that is open in a browser takes its time to end. */
const BROWSER_CLEANUP_MS = 20_000;

export interface EndingServices {
  coreUsage: { close: Step };
  usage: Pick<UsageSampler, 'stop'>;
  analytics: Pick<Analytics, 'shutdown'>;
  shortcuts?: { release: Step };
  chat?: { close: Step };
  liveSync?: { close: Step };
  ringProbe?: { stop: Step };
  dictation?: { dispose: Step };
  dictationBar?: { dispose: Step };
  core?: Pick<AgentDaemon, 'dispose'>;
  /** What `wireQuit` has made. A quit may come before the platform is ready. */
  quitting: () => { quitGuard: QuitGuard; sessionEndWindow?: BrowserWindow } | undefined;
}

const end = withoutWaiting('[quit] a service could not end:');

/** The windows are gone, and nothing calls the end off any more. */
export function wireEnd(services: EndingServices): void {
  app.on('will-quit', (event) => {
    const quitting = services.quitting();
    end(services.coreUsage.close);
    end(services.usage.stop);
    end(() => quitting?.sessionEndWindow?.destroy());
    end(services.chat?.close);
    end(services.liveSync?.close);
    end(services.analytics.shutdown);
    end(services.shortcuts?.release);
    end(services.ringProbe?.stop);
    end(services.dictation?.dispose);
    end(services.dictationBar?.dispose);
    if (quitting) quitting.quitGuard.onWillQuit(event);
    else end(services.core?.dispose);
  });
}
