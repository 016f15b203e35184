/** Windows, as the application has them: a page, a place on the screen and what a person does to them. */
import { EventEmitter } from 'node:events';
import { applicationEvents, createEvent } from '../application/events.ts';
import type { Like } from '../application/like.ts';
import { ownMethods, refuseAll, requireReady } from '../application/refusals.ts';
import { DESKTOP_WIDTH } from '../browser/browser.ts';
import { shown as onScreen, played } from '../computer/platform.ts';
import { systemChanges } from '../computer/system.ts';
import { noteOutside } from '../desktop-page/outside.ts';
import { contentViewOf, type View } from './views.ts';
import { type PagePreferences, WebContents } from './web-contents.ts';

export interface WindowOptions extends Omit<Electron.BrowserWindowConstructorOptions, 'webPreferences'> {
  webPreferences?: PagePreferences;
}

type MessageHook = Parameters<Electron.BrowserWindow['hookWindowMessage']>[1];

/** Where a window opens that names no place. */
const BESIDE_THE_DESKTOP = { x: DESKTOP_WIDTH + 20, y: 60 };

const windows: BrowserWindow[] = [];
let focused: BrowserWindow | undefined;
/** On Windows, where a window that is hidden while it has the keyboard hands it to nobody. */
let keysAreLost = false;
let lastId = 0;

export class BrowserWindow
  extends EventEmitter
  implements Like<Electron.BrowserWindow, BrowserWindow, 'webContents' | 'contentView'>
{
  static getAllWindows = () => [...windows];
  static getFocusedWindow = () => focused ?? null;
  /** Who hears what the person types. */
  static whoHasKeys(): string {
    return focused?.webContents.getURL() ?? (keysAreLost ? 'nobody' : 'another application');
  }
  static fromId = (id: number) => windows.find((each) => each.id === id) ?? null;
  static fromWebContents = (page: WebContents) => windows.find((each) => each.webContents === page) ?? null;

  readonly id = ++lastId;
  readonly webContents: WebContents;
  readonly contentView: View;
  #bounds: Electron.Rectangle;
  #title: string;
  #focusable: boolean;
  readonly #floats: boolean;
  #onTop: boolean;
  #visible = false;
  #minimized = false;
  #fullScreen = false;
  readonly #hooks = new Map<number, MessageHook>();
  /** What the picture on the window's button in the taskbar says, on Windows. A hidden window has no button. */
  overlay = '';
  /** Only noted: a browser's window lets no click through. */
  takesMouse = true;

  constructor({ webPreferences, show = true, ...options }: WindowOptions = {}) {
    requireReady('BrowserWindow');
    super();
    this.setMaxListeners(0);
    this.#bounds = { ...BESIDE_THE_DESKTOP, width: 800, height: 600, ...boundsIn(options) };
    this.#title = options.title ?? 'Electron';
    this.#focusable = options.focusable ?? true;
    this.#floats = options.transparent === true && options.frame === false;
    this.#onTop = options.alwaysOnTop ?? false;
    this.webContents = new WebContents(webPreferences);
    this.contentView = contentViewOf(this.webContents);
    ownMethods(this);
    windows.push(this);
    this.#follow(this.webContents);
    applicationEvents.emit('browser-window-created', createEvent({}), this);
    if (show) this.show();
  }

  loadURL = (url: string, options?: Electron.LoadURLOptions) => this.webContents.loadURL(url, options);
  loadFile = (path: string, options?: Electron.LoadFileOptions) => this.webContents.loadFile(path, options);
  isVisible = () => this.#visible && !this.#minimized;
  isFocused = () => focused === this;
  isFocusable = () => this.#focusable;
  isMinimized = () => this.#minimized;
  isAlwaysOnTop = () => this.#onTop;
  isFullScreen = () => this.#fullScreen;
  isDestroyed = () => !windows.includes(this);
  getBounds = () => ({ ...this.#bounds });
  getTitle = () => this.#title;

  setTitle(title: string): void {
    this.#title = title;
  }

  show(): void {
    this.showInactive();
    this.focus();
  }

  showInactive(): void {
    if (this.#visible && !this.#minimized) return;
    void this.webContents.bringBack();
    this.#visible = true;
    this.#minimized = false;
    this.#place();
    this.emit('show');
  }

  hide(): void {
    if (!this.#visible) return;
    this.#visible = false;
    this.overlay = '';
    this.#place();
    this.emit('hide');
    keysAreLost ||= played === 'win32' && focused === this;
    this.#loseKeys();
  }

  focus(): void {
    if (this.#focusable && !this.isDestroyed()) this.#takeKeys();
  }

  #takeKeys(): void {
    this.webContents.raise();
    keysAreLost = false;
    if (focused === this) return;
    if (focused) focused.#loseKeys();
    focused = this;
    this.emit('focus');
    applicationEvents.emit('browser-window-focus', createEvent({}), this);
  }

  /**
   * Windows brings the next window below to the front, also when this one hadn't the keyboard. Below a window that
   * stays on top that is another such window or the taskbar, and else the application that the person was in.
   */
  blur(): void {
    if (played !== 'win32') this.#loseKeys();
    if (played !== 'win32' || !this.isVisible()) return;
    if (focused) focused.#loseKeys();
    if (!this.#onTop) return;
    const below = windows.find((other) => other !== this && other.#onTop && other.isVisible());
    if (below) below.#takeKeys();
    else keysAreLost = true;
  }

  #loseKeys(): void {
    if (focused !== this) return;
    focused = undefined;
    this.webContents.blur();
    if (this.#floats) this.#place();
    this.emit('blur');
    applicationEvents.emit('browser-window-blur', createEvent({}), this);
  }

  minimize(): void {
    this.#minimized = true;
    this.#place();
    this.emit('minimize');
    // Windows goes on calling it focused.
    if (played !== 'win32') this.blur();
  }

  restore(): void {
    this.#minimized = false;
    this.#place();
    this.emit('restore');
  }

  /** The system takes its time with it. */
  setFullScreen(fullScreen: boolean): void {
    setImmediate(() => {
      this.#fullScreen = fullScreen;
      this.emit(fullScreen ? 'enter-full-screen' : 'leave-full-screen');
    });
  }

  setBounds(bounds: Partial<Electron.Rectangle>): void {
    this.#bounds = { ...this.#bounds, ...boundsIn(bounds) };
    this.#place();
    this.emit('resize');
    this.emit('move');
  }

  setContentSize(width: number, height: number): void {
    this.setBounds({ width, height });
  }

  setFocusable(focusable: boolean): void {
    this.#focusable = focusable;
    if (!focusable || played === 'win32') this.blur();
  }

  setOverlayIcon(picture: object | null, description: string): void {
    this.overlay = picture && this.isVisible() ? description : '';
  }

  hookWindowMessage(message: number, hook: MessageHook): void {
    this.#hooks.set(message, hook);
  }

  /** A message of Windows to the window, by its number. */
  receive(message: number): void {
    this.#hooks.get(message)?.(Buffer.alloc(8), Buffer.alloc(8));
  }

  /**
   * A person presses the mouse here. Windows first asks Chromium's window within this one, which lets the press through
   * also where this one takes no keys.
   */
  press({ x, y }: Electron.Point): void {
    for (const type of ['mouseDown', 'mouseUp'] as const) {
      this.webContents.sendInputEvent({ type, button: 'left', clickCount: 1, x, y });
    }
  }

  getNativeWindowHandle(): Buffer {
    const handle = Buffer.alloc(8);
    handle.writeUInt32LE(this.id);
    return handle;
  }

  /** A look into a file that the system gives over the window, on a Mac. */
  previewFile(path: string): void {
    noteOutside(path);
  }

  /** How a window looks and lies among others is settled when it is made: it floats, or it doesn't. */
  setTitleBarOverlay(): void {}
  setBackgroundColor(): void {}
  setSkipTaskbar(): void {}
  setVisibleOnAllWorkspaces(): void {}

  setAlwaysOnTop(onTop: boolean): void {
    this.#onTop = onTop;
  }

  setIgnoreMouseEvents(ignore: boolean): void {
    this.takesMouse = !ignore;
  }

  /** The window is still there when this has been asked: its page ends first, and takes its time over it. */
  close(): void {
    if (this.#mayClose()) void this.webContents.sayLastWords().then(() => this.destroy());
  }

  #mayClose(): boolean {
    const event = createEvent({});
    this.emit('close', event);
    if (event.defaultPrevented) applicationEvents.emit('window-stays');
    return !event.defaultPrevented;
  }

  destroy(): void {
    if (this.isDestroyed()) return;
    this.#loseKeys();
    windows.splice(windows.indexOf(this), 1);
    this.webContents.destroy();
    refuseAll(this);
    this.emit('closed');
    if (windows.length === 0) applicationEvents.emit('last-window-closed');
  }

  #place(): void {
    const shown = this.#visible && !this.#minimized;
    this.webContents.place({ ...this.#bounds, shown, floats: this.#floats, focused: focused === this });
  }

  #follow(page: WebContents): void {
    this.#place();
    page.once('did-finish-load', () => this.emit('ready-to-show'));
    page.on('before-mouse-event', () => {
      // A person may have brought it back by other means than the application's.
      if (onScreen) this.showInactive();
      this.focus();
    });
    // Whoever types into it may have come by the system's own ways; a menu's key then belongs to this window.
    page.prependListener('before-input-event', () => this.focus());
    page.on('page-title-updated', (event: Electron.Event, title: string, given: boolean) => {
      this.emit('page-title-updated', event, title, given);
      if (!event.defaultPrevented) this.#title = title;
    });
    page.on('page-closed', () => {
      if (this.#mayClose()) this.destroy();
      else this.hide();
    });
  }
}

function boundsIn({ x, y, width, height }: Partial<Electron.Rectangle>): Partial<Electron.Rectangle> {
  return Object.fromEntries(
    Object.entries({ x, y, width, height }).filter(([, value]) => value !== undefined),
  );
}

const SETTING_CHANGED = 26;
const THEME_CHANGED = 794;

systemChanges.on('dark', () => {
  for (const message of [SETTING_CHANGED, THEME_CHANGED]) {
    for (const window of windows) window.receive(message);
  }
});
