/** The main windows, and the few ways in which everything else reaches them. */
import { app, systemPreferences } from 'electron';
import type { PageLocation } from '../bridge/sender-check.ts';
import { createLayoutStore } from './layout-store.ts';
import { adaptWindow, createMainWindow, type MainWindow, type SendPageEvent } from './main-window.ts';
import type { NavigationTarget } from './navigation-target.ts';
import { bridgeScript } from './page-location.ts';
import { systemHourCycle } from './system-clock.ts';
import { createWindowManager } from './window-manager.ts';
import { followWindow, type WindowReactionServices } from './window-reactions.ts';
import type { LiveTab, Route, TabCommand } from './window-tabs.ts';
import { type Step, withoutWaiting } from './without-waiting.ts';

export interface WindowSurroundings extends WindowReactionServices {
  platform: NodeJS.Platform;
  inUserData: (...path: string[]) => string;
  location: PageLocation;
  isQuitting: () => boolean;
  liveSync?: { catchUp: Step };
}

export type MainWindows = ReturnType<typeof wireWindows>;

const run = withoutWaiting('[live-sync] cannot catch up:');

export function wireWindows({ platform, inUserData, location, isQuitting, ...services }: WindowSurroundings) {
  const isMac = platform === 'darwin';
  const layoutStore = createLayoutStore(inUserData('window-layout.json'));
  const windows = createWindowManager({
    create: (_key, at) => {
      const hourCycle = systemHourCycle(platform, (key) => systemPreferences.getUserDefault(key, 'boolean'));
      const window = adaptWindow(
        createMainWindow({ platform, at, bridgeScript: bridgeScript('main-window'), hourCycle, location }),
      );
      followWindow(window, services, windows.send);
      return window;
    },
    store: layoutStore,
    isQuitting,
  });

  /** The route and the live tab are for the window that is made where there is none. */
  function showWindows(route?: Route, liveTab?: LiveTab): MainWindow {
    const wasHidden = !windows.anyVisible();
    const shown = windows.show(route, liveTab);
    if (wasHidden && services.signedIn()) run(services.liveSync?.catchUp);
    return shown;
  }

  const showMainWindow = () => showWindows();

  /** Takes the focus also from another application: the browser in which the person has just signed in. */
  function bringForward(): void {
    const { native } = showMainWindow();
    if (isMac) {
      app.focus({ steal: true });
      return;
    }
    native.setAlwaysOnTop(true);
    native.focus();
    native.setAlwaysOnTop(false);
  }

  function navigate(destination: NavigationTarget): void {
    showMainWindow();
    windows.lead('navigate', destination);
  }

  function openReportProblem(): void {
    const isNew = windows.all().length === 0;
    showMainWindow();
    // A signed-out window shows no tabs, but it does take reports.
    const send: SendPageEvent = isNew ? windows.lead : windows.sendToFocused;
    send('reportProblem');
  }

  const openNoriva = openNorivaAction({
    isFront: windows.inFront,
    hide: () => (isMac ? app.hide() : windows.hide()),
    show() {
      if (isMac) app.show();
      navigate('noriva');
    },
  });

  return {
    windows,
    send: windows.send,
    sendToFocused: windows.sendToFocused,
    showWindows,
    showMainWindow,
    bringForward,
    hideWindows: windows.hide,
    openNoriva,
    navigate,
    openReportProblem,
    toggleSidebar: () => windows.sendToFocused('toggleSidebar'),
    toggleList: () => windows.sendToFocused('toggleList'),
    attachFiles: () => windows.sendToFocused('attachFiles'),
    windowActions: {
      tab(command: TabCommand): void {
        if (command.kind === 'new') showMainWindow();
        windows.tab(command);
      },
      newWindow: () => void windows.open(),
    },
    windowOf: (contentsId: number) => windows.all().find((window) => window.contentsId === contentsId),
  };
}

interface OpenNorivaDeps {
  isFront: () => boolean;
  hide: () => void;
  show: () => void;
}

/** One key for both ways: the application comes when it is needed, and goes when it is in the way. */
export function openNorivaAction({ isFront, hide, show }: OpenNorivaDeps): () => void {
  return () => (isFront() ? hide() : show());
}
