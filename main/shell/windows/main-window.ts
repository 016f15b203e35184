/**
 * A main window: the application's one kind of full window. Its page is sandboxed, can't leave its document
 * and opens nothing by itself; all it may do, it asks of the core.
 */
import { release } from 'node:os';
import { BrowserWindow, nativeTheme, type WebContents } from 'electron';
import type { PageLocation } from '../../bridge/sender-check.ts';
import type { HourCycle } from '../../bridge/tables/bridge-object.ts';
import type { IpcEvent } from '../../bridge/tables/events.ts';
import type { PayloadOf } from '../../bridge/tables/operation.ts';
import { openInBrowser } from './open-in-browser.ts';
import { hasMica, windowBackground, windowButtonSymbol, windowChrome } from './window-chrome.ts';

export interface MainWindowOptions {
  platform: NodeJS.Platform;
  /** Where the window opens; without it the system chooses. */
  at?: { x: number; y: number };
  bridgeScript: string;
  hourCycle?: HourCycle;
  location: PageLocation;
}

export function createMainWindow({ platform, at, bridgeScript, hourCycle, location }: MainWindowOptions) {
  const window = new BrowserWindow({
    width: 1180,
    height: 760,
    minWidth: 820,
    minHeight: 520,
    ...at,
    show: false,
    title: 'Noriva',
    autoHideMenuBar: true,
    ...windowChrome({ platform, dark: nativeTheme.shouldUseDarkColors }),
    webPreferences: {
      preload: bridgeScript,
      contextIsolation: true,
      sandbox: true,
      nodeIntegration: false,
      webviewTag: false,
      spellcheck: false,
      additionalArguments: hourCycle ? [`--noriva-hour-cycle=${hourCycle}`] : [],
    },
  });
  // One that was shown before that leaves the focus where the person has put it meanwhile.
  window.once('ready-to-show', () => {
    if (!window.isVisible()) window.show();
  });
  keepToItsPage(window.webContents);
  sendHistoryGestures(window, platform);
  if (platform === 'win32') followSystemTheme(window);
  void (location.kind === 'url' ? window.loadURL(location.url) : window.loadFile(location.path));
  return window;
}

/** To copy, when the person asks for it. */
const ALLOWED = 'clipboard-sanitized-write';

function keepToItsPage(page: WebContents): void {
  page.setWindowOpenHandler(({ url }) => {
    openInBrowser(url);
    return { action: 'deny' };
  });
  page.on('will-navigate', (event) => {
    // It may load itself again, as it offers after a crash.
    if (event.url !== page.getURL()) event.preventDefault();
  });
  page.on('will-attach-webview', (event) => event.preventDefault());
  // Most of what a page can do is asked for only where the check before it says no.
  page.session.setPermissionCheckHandler((_page, permission) => permission === ALLOWED);
  page.session.setPermissionRequestHandler((_page, permission, answer) => answer(permission === ALLOWED));
}

function sendHistoryGestures(window: BrowserWindow, platform: NodeJS.Platform): void {
  const step = (direction: 'back' | 'forward') => window.webContents.send('history', direction);
  if (platform === 'darwin') {
    window.on('swipe', (_event, direction) => {
      if (direction === 'right') step('back');
      if (direction === 'left') step('forward');
    });
    return;
  }
  window.on('app-command', (_event, command) => {
    if (command === 'browser-backward') step('back');
    if (command === 'browser-forward') step('forward');
  });
}

function followSystemTheme(window: BrowserWindow): void {
  const follow = () => {
    const dark = nativeTheme.shouldUseDarkColors;
    window.setTitleBarOverlay({ symbolColor: windowButtonSymbol(dark) });
    if (!hasMica(release())) window.setBackgroundColor(windowBackground(dark));
  };
  nativeTheme.on('updated', follow);
  window.once('closed', () => nativeTheme.off('updated', follow));
}

type PageEvents = typeof IpcEvent;
type EventArguments = {
  [Name in keyof PageEvents]: PayloadOf<PageEvents[Name]> extends void ? [] : [PayloadOf<PageEvents[Name]>];
};

/** Sends an event of the page bridge, with the payload that its table names. */
export type SendPageEvent = <Name extends keyof PageEvents>(
  event: Name,
  ...payload: EventArguments[Name]
) => void;

/** A main window as the rest of the core handles it. */
export interface MainWindow extends ManagedWindow {
  native: BrowserWindow;
}

/** As much of it as its manager needs. */
export interface ManagedWindow {
  /** The number of the window's page, by which its requests name it. */
  contentsId: number;
  isDestroyed: () => boolean;
  isVisible: () => boolean;
  isFocused: () => boolean;
  show: () => void;
  hide: () => void;
  focus: () => void;
  close: () => void;
  getBounds: () => Electron.Rectangle;
  /** Dropped when the window is gone. */
  send: SendPageEvent;
  onClose: (listener: (cancel: () => void) => void) => void;
  onClosed: (listener: () => void) => void;
  onFocus: (listener: () => void) => void;
  /** The page's document has ended: it loads again, or its process is gone. */
  onPageLeft: (listener: () => void) => void;
}

export function adaptWindow(native: BrowserWindow): MainWindow {
  const page = native.webContents;
  return {
    native,
    contentsId: page.id,
    isDestroyed: () => native.isDestroyed(),
    isVisible: () => native.isVisible(),
    isFocused: () => native.isFocused(),
    show() {
      if (page.isCrashed()) page.reload();
      native.show();
    },
    hide: () => native.hide(),
    focus: () => native.focus(),
    close: () => native.close(),
    getBounds: () => native.getBounds(),
    send(event, ...payload) {
      if (!native.isDestroyed()) page.send(event, ...payload);
    },
    onClose: (listener) => native.on('close', (event) => listener(() => event.preventDefault())),
    onClosed: (listener) => native.on('closed', listener),
    onFocus: (listener) => native.on('focus', listener),
    onPageLeft(listener) {
      page.on('render-process-gone', listener);
      page.on('did-start-navigation', ({ isMainFrame, isSameDocument }) => {
        if (isMainFrame && !isSameDocument) listener();
      });
    },
  };
}
