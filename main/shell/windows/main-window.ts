/**
 * A main window: the application's one kind of full window. Its page is sandboxed, can't leave its document
 * and opens nothing by itself; all it may do, it asks of the core.
 */
import { release } from 'node:os';
import { pathToFileURL } from 'node:url';
import { BrowserWindow, Menu, nativeTheme, type WebContents } from 'electron';
import { elapsed } from '../../base/schedule.ts';
import type { PageLocation } from '../../bridge/sender-check.ts';
import type { HourCycle } from '../../bridge/tables/bridge-object.ts';
import type { IpcEvent } from '../../bridge/tables/events.ts';
import type { PayloadOf } from '../../bridge/tables/operation.ts';
import { openInBrowser } from './open-in-browser.ts';
import {
  hasMica,
  TITLE_BAR_HEIGHT,
  windowBackground,
  windowButtonSymbol,
  windowChrome,
} from './window-chrome.ts';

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
      // Chromium's display of PDFs counts as one, and there are no others.
      plugins: true,
      additionalArguments: hourCycle ? [`--noriva-hour-cycle=${hourCycle}`] : [],
    },
  });
  showOnceDrawn(window, platform);
  keepToItsPage(window.webContents);
  reviveInSight(window);
  sendHistoryGestures(window, platform);
  if (platform === 'win32') {
    followSystemTheme(window);
    showMenuOnAlt(window);
  }
  // Not by `loadFile`, which takes a "%" in the name of a folder for an escape.
  void window.loadURL(location.kind === 'url' ? location.url : pathToFileURL(location.path).href);
  return window;
}

/** One that was shown before that leaves the focus where the person has put it meanwhile. */
function showOnceDrawn(window: BrowserWindow, platform: NodeJS.Platform): void {
  let wasShown = false;
  const show = () => {
    if (!wasShown) window.show();
  };
  window.once('show', () => {
    wasShown = true;
  });
  window.once('ready-to-show', show);
  // Windows may never draw a hidden window that has no title bar.
  if (platform === 'win32') window.webContents.once('did-finish-load', show);
}

/**
 * A window without a title bar has no menu bar either, which Alt alone would bring forward. The right one is left to
 * dictation: a menu would take the keyboard from the field that is dictated into.
 */
function showMenuOnAlt(window: BrowserWindow): void {
  let isAltAlone = false;
  const forget = () => {
    isAltAlone = false;
  };
  window.on('blur', forget);
  window.webContents.on('before-mouse-event', (_event, { type }) => {
    if (type === 'mouseDown') forget();
  });
  window.webContents.on('before-input-event', (_event, { type, key, code, control, shift }) => {
    if (type === 'keyUp' && key === 'Alt' && isAltAlone) {
      Menu.getApplicationMenu()?.popup({ window, x: 8, y: TITLE_BAR_HEIGHT });
    }
    isAltAlone = type === 'keyDown' && key === 'Alt' && code !== 'AltRight' && !control && !shift;
  });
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

const CRASHES_AGAIN_MS = 60_000;

/**
 * A hidden window gets its page back when it is shown. One in sight would stay blank before the person's eyes: there the
 * page comes back at once, unless it crashes again and again.
 */
function reviveInSight(window: BrowserWindow): void {
  let revivedAt = Number.NEGATIVE_INFINITY;
  window.webContents.on('render-process-gone', () => {
    if (!window.isVisible() || elapsed() - revivedAt < CRASHES_AGAIN_MS) return;
    revivedAt = elapsed();
    // While it tells of the crash, Electron is not done with the old page.
    setImmediate(() => {
      if (!window.isDestroyed()) window.webContents.reload();
    });
  });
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
  /** Its page has loaded for the first time. */
  loaded: Promise<void>;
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

export function adaptWindow(native: BrowserWindow, platform = process.platform): MainWindow {
  const page = native.webContents;
  return {
    native,
    loaded: new Promise((resolve) => page.once('did-finish-load', () => resolve())),
    contentsId: page.id,
    isDestroyed: () => native.isDestroyed(),
    isVisible: () => native.isVisible(),
    // Windows still calls one focused that is minimized.
    isFocused: () => native.isFocused() && !native.isMinimized(),
    show() {
      if (page.isCrashed()) page.reload();
      // Shown as it is, one that filled the screen of Windows would come back smaller.
      if (native.isMinimized()) native.restore();
      native.show();
    },
    hide() {
      // There, hiding alone hands the keyboard to nobody.
      if (platform === 'win32' && native.isFocused()) native.blur();
      if (!native.isFullScreen()) return native.hide();
      // Hidden as it is, it would leave a black screen behind.
      native.once('leave-full-screen', () => native.hide());
      native.setFullScreen(false);
    },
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
      page.on('did-start-navigation', ({ isMainFrame, isSameDocument, url }) => {
        // A navigation to any other address begins too, and is then refused.
        if (isMainFrame && !isSameDocument && url === page.getURL()) listener();
      });
    },
  };
}
