/** How the application ends: by a quit that running work may stand against, to install an update, with the system. */
import { app, type BrowserWindow, powerMonitor } from 'electron';
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import type { AuthService } from '../../account/sign-in/sign-in-service.ts';
import { schedule } from '../../base/schedule.ts';
import { type Step, withoutWaiting } from '../../base/without-waiting.ts';
import type { Analytics } from '../../shell/analytics/analytics.ts';
import type { UsageSampler } from '../../shell/analytics/usage-sampler.ts';
import type { Ask } from '../../shell/life/question.ts';
import { createQuitGuard, type QuitGuard, type StopIntent } from '../../shell/life/quit-guard.ts';
import { createSessionEndWindow } from '../../shell/life/session-end-window.ts';
import { createStopQuestion } from '../../shell/life/stop-question.ts';
import { argumentsToReopen } from '../../shell/settings/login-item.ts';
import { installBlocker } from '../../shell/updates/install-blocker.ts';
import { registeredInstallFolder } from '../../shell/updates/registered-install-folder.ts';
import { updateClient } from '../../shell/updates/update-client.ts';
import { createUpdateWindow } from '../../shell/updates/update-window.ts';
import { createUpdater, type Updater } from '../../shell/updates/updater.ts';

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
  auth: Pick<AuthService, 'getSessionToken' | 'signingOut'>;
  api: Pick<QuarroApi, 'written'>;
  analytics: Pick<Analytics, 'shutdown'>;
  /** Asks every page for what is typed in it. */
  handOver: { ask: () => Promise<unknown> };
  ask: Ask;
  signedIn: () => boolean;
  /** With or without a dictation that is under way. */
  busyReasons: (isDictationWork: boolean) => string[];
  hideWindows: () => void;
  /** Brings the General settings forward. */
  showGeneralSettings: () => void;
  report: (event: string) => void;
  dictation: { cancelAll: () => void };
  core: AgentDaemon;
  connectorAuthorization: { hasActive: () => boolean; shutdown: () => Promise<unknown> };
}

/** Puts together the updater, and the guard that every quit has to pass, once the platform is ready. */
export function wireQuit(surroundings: QuitSurroundings) {
  const { platform, auth, analytics, ask, core, dictation, connectorAuthorization } = surroundings;
  const quit = () => app.quit();
  /** What still goes on after all was stopped for an update. The person has agreed to that already. */
  let agreedTo: readonly string[] = [];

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
    // A restart that comes by itself waits for the end of a sentence, on a Mac too.
    busyReasons: () => surroundings.busyReasons(true),
    prepareRestart: () => quitGuard.prepareUpdate(),
    restartAbandoned() {
      agreedTo = [];
      core.refresh();
    },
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
    reopenAfterQuit: () => app.relaunch({ args: argumentsToReopen(process.argv) }),
    schedule,
  });
  const askToStop = createStopQuestion({
    platform,
    ask,
    updateReady: () => updater.state().status === 'ready',
    cancelRestart: updater.cancelRestart,
  });
  const quitGuard: QuitGuard = createQuitGuard({
    exitCheck() {
      const isUpdating = updater.state().status === 'ready';
      const reasons = surroundings
        .busyReasons(platform === 'win32')
        .filter((reason) => !(isUpdating && agreedTo.includes(reason)));
      return reasons.length > 0 ? { ok: false, reasons } : { ok: true };
    },
    installOnExit: updater.installOnExit,
    async confirmStop(reasons, intent) {
      agreedTo = [];
      const isAgreed = await askToStop(reasons, intent);
      // Only with the person's word. A system that goes down leaves what was said to be tried again.
      if (isAgreed && platform === 'win32') dictation.cancelAll();
      return isAgreed;
    },
    async stopWork(intent) {
      await core.stopAll(intent);
      if (intent === 'prepare-update') agreedTo = surroundings.busyReasons(false);
    },
    hideWindows() {
      // On Windows the question was about an update, and whoever doesn't want it now goes on working.
      const keepsWorking = platform === 'win32' && updater.state().status === 'ready';
      if (!keepsWorking) surroundings.hideWindows();
    },
    quit,
    exit: () => app.exit(0),
    // The last minute of use is told only now, and would be cut off with the process.
    // Then, since the last words of the pages that have just closed may still be on their way here.
    cleanup: () =>
      Promise.all([
        analytics.shutdown(),
        core.dispose(),
        connectorAuthorization.shutdown(),
        auth.signingOut(),
      ]).finally(surroundings.api.written),
    cleanupTimeoutMs() {
      if (connectorAuthorization.hasActive()) return BROWSER_CLEANUP_MS;
      return auth.signingOut() && SIGN_OUT_MS;
    },
    schedule,
  });

  app.on('before-quit', quitGuard.onBeforeQuit);
  powerMonitor.on('resume', updater.check);
  powerMonitor.on('shutdown', quitGuard.onSystemShutdown);
  app.on('browser-window-created', (_event, window) => {
    // The process may end with the first of them that hears it, so each listens.
    window.on('session-end', quitGuard.onSessionEnd);
    // The end waits for every window, but asks only those to close that were there when it began.
    if (quitGuard.isQuitting()) setImmediate(() => window.isDestroyed() || window.destroy());
  });
  const sessionEndWindow = platform === 'win32' ? createSessionEndWindow() : undefined;
  // Windows first asks each window whether it may end, and then waits for nobody.
  sessionEndWindow?.on('query-session-end', () => void surroundings.handOver.ask());
  return { updater, quitGuard, sessionEndWindow };
}

/** An authorization that is open in a browser takes its time to end. */
const BROWSER_CLEANUP_MS = 20_000;
/** A sign-out on a slow line gives what is on its way some seconds. */
const SIGN_OUT_MS = 8_000;

export interface EndingServices {
  /** What `wireQuit` has made. A quit may come before the platform is ready. */
  quitting: () => { quitGuard: QuitGuard; sessionEndWindow?: BrowserWindow } | undefined;
  coreUsage: { close: Step };
  usage: Pick<UsageSampler, 'stop'>;
  shortcuts: { dispose: Step };
  stopRingGestureProbe: Step;
  dictation: { dispose: Step };
  core: Pick<AgentDaemon, 'dispose'>;
  chat: { close: Step };
  liveSync: { close: Step };
  dictationBar: { dispose: Step };
}

const end = withoutWaiting('[quit] a service could not end:');

/** The windows are gone, and nothing calls the end off any more. */
export function wireEnd(services: EndingServices): void {
  app.on('will-quit', (event) => {
    const quitting = services.quitting();
    end(services.coreUsage.close);
    end(services.usage.stop);
    end(() => quitting?.sessionEndWindow?.destroy());
    end(services.chat.close);
    end(services.liveSync.close);
    end(services.shortcuts.dispose);
    end(services.stopRingGestureProbe);
    end(services.dictation.dispose);
    end(services.dictationBar.dispose);
    if (quitting) quitting.quitGuard.onWillQuit(event);
    else end(services.core.dispose);
  });
}
