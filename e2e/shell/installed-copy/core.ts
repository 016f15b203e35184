/**
 * An installed copy of the application, as far as its end and its updates are concerned. What keeps it busy stands in
 * a file, a line for each piece of work, so that a test gives it work and sees it stopped.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { app, BrowserWindow, dialog, Menu } from 'electron';
import { network } from '../../../main/base/network.ts';
import { startAnalytics } from '../../../main/shell/analytics/analytics.ts';
import { ANALYTICS_PROJECT } from '../../../main/shell/analytics/analytics-project.ts';
import { createQuestionBox } from '../../../main/shell/life/question.ts';
import { wireEnd, wireQuit } from '../../../main/wiring/shell/wire-quit.ts';
import { wireUsage } from '../../../main/wiring/shell/wire-usage.ts';
import { sessionToken } from '../../../standins/services/sign-in/session-token.ts';

const inHome = (file: string) => join(app.getPath('home'), file);
const work = inHome('work');
const workNow = () => (existsSync(work) ? readFileSync(work, 'utf8').split('\n').filter(Boolean) : []);

app.setPath('exe', process.env.NORIVA_PROGRAM ?? '');
Object.assign(app, {
  isPackaged: true,
  // Only noted: no test would be there to end a copy that opened by itself.
  relaunch: () => writeFileSync(inHome('opens-again'), ''),
});

const analytics = startAnalytics({ ...ANALYTICS_PROJECT, common: {}, fetch: network.fetch });
const usage = wireUsage({
  analytics,
  generation: () => 1,
  accountId: async () => 'user_mika',
  inFront: () => BrowserWindow.getFocusedWindow() !== null,
  signInChanged() {},
});
let quitting: ReturnType<typeof wireQuit> | undefined;
wireEnd({
  coreUsage: { close() {} },
  usage,
  shortcuts: { dispose() {} },
  chat: { close() {} },
  liveSync: { close() {} },
  stopRingGestureProbe() {},
  dictation: { dispose() {} },
  dictationBar: { dispose() {} },
  core: { dispose: async () => undefined },
  quitting: () => quitting,
});
app.on('window-all-closed', () => undefined);

void app.whenReady().then(() => {
  const window = new BrowserWindow({ title: 'Noriva' });
  void window.loadURL('data:text/html,<title>Noriva</title><h1>At work</h1>');

  quitting = wireQuit({
    platform: process.platform,
    appUserModelId: 'com.korvanelabs.noriva.desktop',
    auth: {
      getSessionToken: async () => sessionToken('user_mika', 'session', Date.now()),
      signingOut: () => undefined,
    },
    api: { written: async () => undefined },
    handOver: { ask: async () => undefined },
    analytics,
    ask: createQuestionBox(dialog, () => window),
    signedIn: () => true,
    busyReasons: workNow,
    hideWindows: () => window.hide(),
    showGeneralSettings: () => window.show(),
    report() {},
    dictation: { cancelAll() {} },
    connectorAuthorization: { hasActive: () => false, shutdown: async () => undefined },
    core: {
      /** What goes up goes on. */
      async stopAll() {
        writeFileSync(
          work,
          workNow()
            .filter((each) => each.startsWith('Uploading'))
            .join('\n'),
        );
      },
      refresh() {},
      dispose: async () => undefined,
    },
  });

  const { updater } = quitting;
  const showMenu = () => {
    const items = [updater.restartToUpdateMenuItem() ?? updater.checkForUpdatesMenuItem()];
    Menu.setApplicationMenu(Menu.buildFromTemplate([{ label: 'Noriva', submenu: items }]));
  };
  updater.onChange(showMenu);
  showMenu();
});
