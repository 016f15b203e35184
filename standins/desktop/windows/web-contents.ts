/** The page of a window: what it shows, what happens in it and what it may do. */
import { EventEmitter } from 'node:events';
import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { pathToFileURL } from 'node:url';
import { decodePng } from '../../png.ts';
import { applicationEvents, createEvent } from '../application/events.ts';
import type { Like } from '../application/like.ts';
import { NativeImage } from '../application/native-image.ts';
import { ownMethods, refuseAll } from '../application/refusals.ts';
import { closePage, type Page } from '../browser/browser.ts';
import { type DevTools, inPassing } from '../browser/devtools.ts';
import { newestRenderer } from '../browser/renderers.ts';
import { clockScript, followClock } from '../computer/clock.ts';
import { nativeTheme } from '../computer/native-theme.ts';
import { played } from '../computer/platform.ts';
import { screen } from '../computer/screen.ts';
import { noteOutside } from '../desktop-page/outside.ts';
import { createIpcMain, openPageLine } from '../pages/ipc.ts';
import { LAST_WORDS } from '../pages/last-words.ts';
import { followConsole } from '../pages/page-console.ts';
import { leadRequests } from '../pages/page-requests.ts';
import { type PageReport, pageScript, REPORTER, tellWhereFileLies } from '../pages/page-script.ts';
import { pageServer } from '../pages/page-server.ts';
import { NO_WINDOWS, ownAddress, privilegedSchemes, securedAddress } from '../pages/schemes.ts';
import { NAVIGATOR_PLATFORM, userAgent } from '../pages/user-agent.ts';
import { devicesScript } from '../room/microphones.ts';
import { blurWindow, type Place, placeWindow, raiseWindow } from './browser-windows.ts';
import { type Session, sessionOf } from './session.ts';

type OpenHandler = Parameters<Electron.WebContents['setWindowOpenHandler']>[0];

/**
 * `session` here is the program's own `Session`, which Electron's type would not accept. When both
 * are given it wins over `partition`.
 */
export interface PagePreferences extends Omit<Electron.WebPreferences, 'session'> {
  session?: Session;
}

/**
 * Indexed by the `button` number of a press report, in the order browsers count: 0 gives 'left', 2
 * gives 'right'.
 */
const BUTTONS = ['left', 'middle', 'right'];
const NEW_WINDOW: Omit<Electron.HandlerDetails, 'url'> = {
  frameName: '',
  features: '',
  disposition: 'foreground-tab',
  referrer: { url: '', policy: 'default' },
};

/**
 * Event types without an entry, such as 'mouseWheel', are dropped by `sendInputEvent` without an
 * error.
 */
const MOUSE_EVENTS: Partial<
  Record<Electron.MouseInputEvent['type'], 'mousePressed' | 'mouseReleased' | 'mouseMoved'>
> = {
  mouseDown: 'mousePressed',
  mouseUp: 'mouseReleased',
  mouseMove: 'mouseMoved',
};
const PATIENCE_MS = 5000;

export type EditCommand =
  'undo' | 'redo' | 'cut' | 'copy' | 'paste' | 'pasteAndMatchStyle' | 'delete' | 'selectAll';

/**
 * Raised before use, so the first page gets 1 and no id comes twice. `WebContentsView` compares
 * this id with the one in a wheel report.
 */
let lastId = 0;

/**
 * An instance outlives its browser page. The page is opened by the first call of `page()`, may
 * close and may be opened again, while address, title, place, preferences and listeners stay here.
 * Calls that need a page open one; those that only adjust a page, such as `raise` or `blur`, do
 * nothing without one.
 */
export class WebContents
  extends EventEmitter
  implements Like<Electron.WebContents, WebContents, 'ipc' | 'session' | 'capturePage'>
{
  readonly id = ++lastId;
  readonly ipc = createIpcMain();
  readonly session: Session;
  readonly #preferences: PagePreferences;
  /**
   * Field initialisers run in order before the constructor's body: `id` and `ipc` exist when the
   * line is opened, but `session` and the preferences are still unset.
   */
  readonly #line = openPageLine(this);
  /**
   * The promise is kept and not the page, so that callers who come while it is still opening share
   * that one page. It is undefined before the first need and again once the page has closed.
   */
  #page: Promise<Page> | undefined;
  /** A page may change its process with its first document: only what was answered by then goes along. */
  #equipped: Promise<unknown> = Promise.resolve();
  #mayOpen: OpenHandler = () => ({ action: 'allow' });
  #place: Place = { x: 0, y: 0, width: 800, height: 600, shown: false };
  /**
   * Outlives the page, because `bringBack` loads this address into a new one.
   */
  #url = '';
  #title = '';
  #crashed = false;
  #destroyed = false;
  /** Where the page wanted to go and the application kept it from going. */
  #refused = '';
  #extraHeaders = '';
  #processId = 0;
  /** Whether there is anything to take a picture of: not of a page that has loaded out of sight, until it is seen. */
  #isDrawn = true;
  readonly #isSeen: () => boolean;

  constructor(preferences: PagePreferences = {}, isSeen = () => true) {
    super();
    this.#isSeen = isSeen;
    // Each load that is under way adds listeners of its own, so Node's warning at more than ten of
    // them would mean nothing here.
    this.setMaxListeners(0);
    this.#preferences = preferences;
    this.session = preferences.session ?? sessionOf(preferences.partition ?? '');
    ownMethods(this);
    // Comes last, so that listeners get an object with its session and preferences set. No page
    // has been opened by then, which leaves them time to set handlers before the first document.
    applicationEvents.emit('web-contents-created', createEvent({}), this);
  }

  getURL = () => this.#url;
  getTitle = () => this.#title;
  isCrashed = () => this.#crashed;
  isDestroyed = () => this.#destroyed;

  send(channel: string, ...args: unknown[]): void {
    this.#line.send(channel, args);
  }

  /** The mouse only. */
  sendInputEvent(event: Electron.MouseInputEvent): void {
    const { x, y, button, clickCount } = event;
    const type = MOUSE_EVENTS[event.type];
    if (!type) return;
    const press = { type, x, y, button, clickCount };
    inPassing(this.page().then(({ devtools }) => devtools.send('Input.dispatchMouseEvent', press)));
  }

  setWindowOpenHandler(handler: OpenHandler): void {
    this.#mayOpen = handler;
  }

  loadFile(path: string, { query, search, hash }: Electron.LoadFileOptions = {}): Promise<void> {
    const url = pathToFileURL(resolve(path));
    // `search` wins over `query`. With only `query: { a: '1' }` the address ends in `?a=1`.
    url.search = search ?? new URLSearchParams(query).toString();
    url.hash = hash ?? '';
    return this.loadURL(url.href);
  }

  /** Nobody needs to wait for the end, or to hear of a failure. */
  loadURL(url: string, options?: Electron.LoadURLOptions): Promise<void> {
    const loaded = this.#load(url, options);
    // Marks the promise as handled, so that a failed load nobody waits for doesn't end the
    // process. The caller gets the same promise and still sees the failure if it waits.
    loaded.catch(() => {});
    return loaded;
  }

  async #load(url: string, { extraHeaders = '' }: Electron.LoadURLOptions = {}): Promise<void> {
    // Stored before the navigation starts, because `#headersFor` picks the headers up when the
    // document is requested.
    this.#extraHeaders = extraHeaders;
    const { devtools } = await this.page();
    // A document that is asked for earlier is held back for answers that then never come.
    await this.#equipped;
    // Listens before navigating, or a quick page could finish unheard. 'destroyed' settles it too,
    // since a page that is taken away never finishes loading and the caller would wait for ever.
    const finished = new Promise((done) => this.once('did-finish-load', done).once('destroyed', done));
    const { errorText } = await devtools.send('Page.navigate', { url: securedAddress(url) });
    if (errorText) throw new Error(`${errorText} loading '${url}'`);
    await finished;
    // Either event ends the wait above; only this flag tells which of them it was.
    if (this.#destroyed) throw new Error(`ERR_FAILED (-2) loading '${url}'`);
  }

  async reload(): Promise<void> {
    this.#crashed = false;
    const { devtools } = await this.page();
    inPassing(devtools.send('Page.reload'));
  }

  async executeJavaScript(expression: string, userGesture = false): Promise<unknown> {
    const { devtools } = await this.page();
    // A promise in the page is waited for, and the result comes back as a plain value: a DOM node
    // or a function doesn't survive the way. What the page throws becomes an `Error` here.
    const { result, exceptionDetails } = await devtools.send('Runtime.evaluate', {
      expression,
      userGesture,
      awaitPromise: true,
      returnByValue: true,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  }

  async capturePage(): Promise<NativeImage> {
    // Asks only while the answer was no. Once the page has been seen it stays drawn, even if
    // hidden again, until the next document of the main frame sets the flag anew.
    this.#isDrawn ||= this.#isSeen();
    if (!this.#isDrawn) throw new Error('Current display surface not available for capture');
    const { devtools } = await this.page();
    const { data } = await devtools.send('Page.captureScreenshot');
    return new NativeImage(decodePng(Buffer.from(data, 'base64')));
  }

  /** What the system's menus do to a text: unlike a script's, such a command also tells the page of itself. */
  edit(command: EditCommand): void {
    // The event names no key, only an editing command, which Chromium carries out on whatever has
    // the focus in the page.
    const dispatch = ({ devtools }: Page) =>
      devtools.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] });
    inPassing(this.page().then(dispatch));
  }

  undo = () => this.edit('undo');
  redo = () => this.edit('redo');

  /** Files that a person drags out of the page. */
  startDrag({ file, files = [file], icon }: Electron.Item): void {
    if (!icon) throw new Error("'icon' parameter is required");
    if (typeof icon !== 'string' && icon.isEmpty()) throw new Error("Must specify non-empty 'icon' option");
    // `files` replaces `file` where both are given; `file` alone becomes a list of one.
    for (const each of files) noteOutside(each);
  }

  /** Zero while it isn't known. */
  getOSProcessId = () => this.#processId;

  /** Also a page that hangs ends. */
  forcefullyCrashRenderer(): void {
    // Without a page nothing happens: none is opened just to crash. `#crashed` is set later, when
    // the browser reports the crash.
    inPassing(this.#page?.then(({ devtools }) => devtools.send('Page.crash')));
  }

  /** The page itself, made when it is first needed: a window that never shows anything has none. */
  async page(): Promise<Page> {
    if (this.#destroyed) throw new Error('Object has been destroyed');
    // Nobody gets the page before `#equip` has run. It opens at the place known now; later changes
    // reach it through `place`.
    this.#page ??= this.session.openPage(this.#place).then((page) => this.#equip(page));
    return this.#page;
  }

  place(place: Place): void {
    // Noted even without a page, so that one opened later starts in the right place.
    this.#place = place;
    inPassing(this.#page?.then((page) => placeWindow(page, place)));
  }

  /** Other windows may lie over this one, those of the desktop too. */
  raise(): void {
    inPassing(this.#page?.then(raiseWindow));
  }

  blur(): void {
    inPassing(this.#page?.then(blurWindow));
  }

  /** A person who closes a window takes its page away, also where the application then only hides the window. */
  async bringBack(): Promise<void> {
    // Does nothing while a page exists, or if no address was ever reached.
    if (!this.#page && this.#url) await this.loadURL(this.#url);
  }

  close(): void {
    this.destroy();
  }

  /** What the page still asks for when it ends reaches the core, unless the page hangs. */
  async sayLastWords(): Promise<void> {
    // A crashed page can't answer, and the caller would sit out the whole wait of `PATIENCE_MS`.
    if (!this.#line.isOpen() || this.#crashed) return;
    // Listens before the event is sent, so that a quick answer isn't missed.
    const said = new Promise((heard) => this.ipc.once(LAST_WORDS, heard));
    inPassing(this.executeJavaScript("dispatchEvent(new PageTransitionEvent('pagehide'))"));
    await Promise.race([said, setTimeout(PATIENCE_MS)]);
  }

  destroy(): void {
    if (this.#destroyed) return;
    // Set before anything is emitted: a listener that calls `destroy` again returns at once, and
    // the closing of the page below isn't taken for a person's doing.
    this.#destroyed = true;
    refuseAll(this);
    // Must come before the listeners are removed, since loads under way end by hearing it.
    this.emit('destroyed');
    this.removeAllListeners();
    inPassing(this.#page?.then(closePage));
  }

  async #equip(page: Page): Promise<Page> {
    const { devtools } = page;
    const rights = this.session.captureRights(this);
    // One source, so that the parts run in this order in every new document. The part for devices
    // is added only where the session grants rights.
    const source = clockScript() + (await this.#firstScript()) + (rights ? await devicesScript(rights) : '');
    // Listeners are attached before the domains are enabled below, so that the first events aren't
    // lost.
    this.#follow(page);
    followTheme(devtools);
    followClock(devtools);
    if (this.#preferences.partition) this.#processId = await newestRenderer();
    // Not awaited here: `page()` hands out the page while these commands still run. `#load` waits
    // for them before it navigates, `executeJavaScript` doesn't.
    this.#equipped = Promise.all([
      devtools.send('Page.enable'),
      devtools.send('Runtime.enable'),
      devtools.send('Log.enable'),
      devtools.send('Inspector.enable'),
      devtools.send('Emulation.setUserAgentOverride', userAgent),
      devtools.send('Emulation.setScriptExecutionDisabled', {
        value: this.#preferences.javascript === false,
      }),
      devtools.send('Runtime.addBinding', { name: REPORTER }),
      devtools.send('Page.addScriptToEvaluateOnNewDocument', { source }),
      this.session.applyPermissions(this),
    ]);
    inPassing(this.#equipped);
    inPassing(
      leadRequests(page, {
        partition: this.session.partition,
        ready: this.#equipped,
        // For both methods undefined stands for a navigation that the application has prevented,
        // and an object, even an empty one, for one that goes on.
        headersOfDocument: (url, isRedirect) =>
          isRedirect ? this.#headersAfterRedirect(url) : this.#headersFor(url),
        mayRequest: this.session.requestFilter(this),
      }),
    );
    return page;
  }

  async #firstScript(): Promise<string> {
    const { preload, additionalArguments = [] } = this.#preferences;
    // Put together anew for each page that opens: the preload file is read again, and the work
    // area is that of the screen where the window lies at that moment.
    return pageScript({
      server: await pageServer(),
      id: this.id,
      platform: NAVIGATOR_PLATFORM,
      workArea: screen.getDisplayMatching(this.#place).workAreaSize,
      schemes: privilegedSchemes(),
      process: { platform: played, argv: additionalArguments },
      bridge: preload ? readFileSync(preload, 'utf8') : '',
    });
  }

  #headersFor(url: string): Record<string, string> | undefined {
    // Used up by the first match, so that a later navigation to the same address is judged afresh.
    if (url === this.#refused) {
      this.#refused = '';
      return undefined;
    }
    // 'A: 1\nB: 2' becomes `{ A: '1', B: '2' }`. The headers are cleared afterwards, so only the
    // first document after `loadURL` carries them.
    const lines = this.#extraHeaders.split('\n').filter(Boolean);
    this.#extraHeaders = '';
    const isScriptless = this.#preferences.javascript === false;
    // A page without scripts can't report that it wants to open a window, so the handler is asked
    // beforehand, with the address of the document itself.
    if (isScriptless && this.#mayOpen({ ...NEW_WINDOW, url }).action === 'deny')
      lines.push(`${NO_WINDOWS}: 1`);
    return Object.fromEntries(lines.map((line) => line.split(/:\s*/, 2)));
  }

  #headersAfterRedirect(url: string): Record<string, string> | undefined {
    const event = createEvent({ url, isMainFrame: true, isSameDocument: false });
    this.emit('will-redirect', event, url);
    return event.defaultPrevented ? undefined : {};
  }

  #follow({ devtools, targetId }: Page): void {
    // Chromium gives the main frame of a page the same id as its target; frames within have
    // others.
    const own = (frameId: string) => frameId === targetId;

    devtools.once('close', () => {
      // The next call of `page()` then opens a new one. 'page-closed' is emitted only if the
      // application didn't destroy the page itself.
      this.#page = undefined;
      if (!this.#destroyed) this.emit('page-closed');
    });

    devtools.on('Page.frameRequestedNavigation', ({ frameId, url }) => {
      if (!own(frameId)) return;
      const event = createEvent({ url, isMainFrame: true, isSameDocument: false });
      this.emit('will-navigate', event, url);
      // This event can't stop the navigation. The address is noted, and `#headersFor` turns the
      // request away when it comes.
      if (event.defaultPrevented) this.#refused = url;
    });
    devtools.on('Page.frameStartedNavigating', ({ frameId, url, navigationType }) => {
      // Matches 'sameDocument' and, because case is ignored, 'historySameDocument', but not
      // 'differentDocument'. Unlike its neighbours this listener also passes on frames within the
      // page.
      const isSameDocument = /sameDocument/i.test(navigationType);
      const event = createEvent({ url, isMainFrame: own(frameId), isSameDocument });
      this.emit('did-start-navigation', event, url, isSameDocument, own(frameId));
    });
    devtools.on('Page.frameNavigated', ({ frame }) => {
      if (!own(frame.id)) return;
      // The protocol gives the fragment apart from the address, with its '#'.
      this.#url = ownAddress(frame.url) + (frame.urlFragment ?? '');
      this.#isDrawn = this.#isSeen();
      this.emit('did-navigate', createEvent({}), this.#url);
    });
    devtools.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (!own(frameId)) return;
      this.#url = url;
      this.emit('did-navigate-in-page', createEvent({}), url, true);
    });
    devtools.on('Page.domContentEventFired', () => this.emit('dom-ready', createEvent({})));
    devtools.on('Page.loadEventFired', () => this.emit('did-finish-load', createEvent({})));
    devtools.on('Inspector.targetCrashed', () => {
      this.#crashed = true;
      this.emit('render-process-gone', createEvent({}), { reason: 'crashed', exitCode: 1 });
    });
    devtools.on('Runtime.bindingCalled', ({ payload }) => this.#hear(JSON.parse(payload)));
    followConsole(devtools, (message) => {
      this.emit('console-message', createEvent({ ...message, frame: { url: this.#url, parent: null } }));
    });
    devtools.on('Target.targetInfoChanged', ({ targetInfo: { title } }) => {
      // The browser also sends this when something else about the page changes, such as its
      // address.
      if (title === this.#title) return;
      this.#title = title;
      this.emit('page-title-updated', createEvent({}), title, true);
    });
  }

  #hear(report: PageReport): void {
    // Reports may still arrive while the page is closing.
    if (this.#destroyed) return;
    switch (report.kind) {
      case 'key':
        this.emit('before-input-event', createEvent({}), { type: 'keyDown', ...report });
        break;
      case 'alt-released':
        this.emit('before-input-event', createEvent({}), { type: 'keyUp', key: 'Alt', code: 'AltLeft' });
        break;
      case 'press': {
        const press = { type: 'mouseDown', x: report.x, y: report.y, button: BUTTONS[report.button] };
        this.emit('before-mouse-event', createEvent({}), press);
        this.emit('input-event', createEvent({}), press);
        break;
      }
      case 'menu':
        this.emit('context-menu', createEvent({}), report);
        break;
      case 'wheel':
        this.emit('wheel-over-view', report);
        break;
      case 'open':
        this.#mayOpen({ ...NEW_WINDOW, url: report.url });
        break;
      case 'file':
        inPassing(this.page().then(({ devtools }) => tellWhereFileLies(devtools, report.place)));
        break;
    }
  }
}

function followTheme(devtools: DevTools): void {
  // Runs once for the page as it opens and again at each change. `nativeTheme` outlives the page,
  // so the listener goes when the connection closes; otherwise each reopened page would leave one
  // behind.
  const apply = () => {
    const value = nativeTheme.shouldUseDarkColors ? 'dark' : 'light';
    const features = [{ name: 'prefers-color-scheme', value }];
    inPassing(devtools.send('Emulation.setEmulatedMedia', { features }));
  };
  apply();
  nativeTheme.on('updated', apply);
  devtools.once('close', () => nativeTheme.off('updated', apply));
}
