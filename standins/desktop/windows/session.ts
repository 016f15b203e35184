/** What the pages of one partition share: storage, permissions and the application's own schemes. */
import { requireReady } from '../application/refusals.ts';
import { browser, type Page } from '../browser/browser.ts';
import { folders } from '../computer/folders.ts';
import { shown } from '../computer/platform.ts';
import { system } from '../computer/system.ts';
import { createProtocol } from '../pages/schemes.ts';
import type { CaptureRights } from '../room/microphones.ts';
import { openWindow, type Place } from './browser-windows.ts';
import type { WebContents } from './web-contents.ts';

type RequestHandler = NonNullable<Parameters<Electron.Session['setPermissionRequestHandler']>[0]>;
type Permission = Parameters<RequestHandler>[1];
type AskForPermission = (
  page: WebContents,
  permission: Permission,
  answer: (granted: boolean) => void,
) => void;

/** What a page may be allowed, as Electron and as Chromium call it. */
const PERMISSIONS = [
  ['clipboard-sanitized-write', ['clipboardSanitizedWrite']],
  ['clipboard-read', ['clipboardReadWrite']],
  ['media', ['audioCapture', 'videoCapture']],
  ['display-capture', ['displayCapture']],
  ['notifications', ['notifications']],
  ['geolocation', ['geolocation']],
] as const satisfies [Permission, string[]][];

type CheckPermission = (
  page: WebContents,
  permission: Permission,
  origin: string,
  details: object,
) => boolean;

/**
 * Answering null, or streams without loopback sound, refuses the capture.
 */
type ChooseDisplay = (request: object, answer: (streams: Electron.Streams | null) => void) => void;

interface RequestDetails {
  url: string;
  webContentsId: number;
}
type BeforeRequest = (details: RequestDetails, answer: (response: { cancel?: boolean }) => void) => void;

type ResponseHeaders = Record<string, string | string[]>;
type HeadersReceived = (
  details: { responseHeaders: ResponseHeaders },
  answer: (response: { responseHeaders?: ResponseHeaders }) => void,
) => void;

interface WebRequests {
  onBeforeRequest: (listener: BeforeRequest | null) => void;
  /** Asked for what the application serves itself. */
  onHeadersReceived: (listener: HeadersReceived | null) => void;
}

type WillDownload = (event: { preventDefault: () => void }) => void;

export interface Session {
  /** Asked once when a page loads, for all that it may download; what is not prevented is saved unasked. */
  on: (event: 'will-download', listener: WillDownload) => void;
  protocol: ReturnType<typeof createProtocol>;
  /** Chromium wants to know beforehand: the handler is asked for everything when a page loads. */
  setPermissionRequestHandler: (handler: AskForPermission | null) => void;
  /**
   * Consulted only after the request handler has granted, and able to turn that into a refusal.
   */
  setPermissionCheckHandler: (handler: CheckPermission | null) => void;
  /** Nothing here has devices of that kind. */
  setDevicePermissionHandler: (handler: unknown) => void;
  setDisplayMediaRequestHandler: (handler: ChooseDisplay | null) => void;
  /** Only the pages of a session that answers for the display are given devices: no other captures anything. */
  captureRights: (page: WebContents) => CaptureRights | undefined;
  webRequest: WebRequests;
  clearData: () => Promise<void>;
  partition: string;
  openPage: (place: Place) => Promise<Page>;
  applyPermissions: (page: WebContents) => Promise<void>;
  /** Nothing where the application lets every request pass. */
  requestFilter: (page: WebContents) => ((url: string) => boolean) | undefined;
}

const ALLOW_ALL: AskForPermission = (_page, _permission, answer) => answer(true);

function createSession(partition: string): Session {
  // The promise is kept rather than the id, so callers that come while the context is being
  // created share it instead of creating a second.
  let context: Promise<string> | undefined;
  let ask = ALLOW_ALL;
  let check: CheckPermission = () => true;
  let chooseDisplay: ChooseDisplay | null = null;
  let beforeRequest: BeforeRequest | null = null;
  let headersReceived: HeadersReceived | null = null;
  let willDownload: WillDownload | undefined;

  // Both handlers have to agree. The result is read as soon as `ask` returns, so a handler has to
  // answer within its own call; without an answer by then the permission counts as refused.
  function allows(page: WebContents, permission: Permission): boolean {
    let allowed = false;
    ask(page, permission, (granted) => {
      allowed = granted && check(page, permission, '', {});
    });
    return allowed;
  }

  // Plays a download to the listener to see whether it calls `preventDefault`. Without a listener
  // downloads are allowed.
  function downloadBehavior(): 'allow' | 'deny' {
    let isPrevented = false;
    willDownload?.({ preventDefault: () => (isPrevented = true) });
    return isPrevented ? 'deny' : 'allow';
  }

  // Passed to the protocol to complete its responses. The listener may replace the headers as a
  // whole; if it answers without any, the former ones stay. A list of values becomes one line, so
  // ['a', 'b'] is sent as 'a,b'.
  function finish(answer: Response): Response {
    let headers: ResponseHeaders = Object.fromEntries(answer.headers);
    headersReceived?.({ responseHeaders: headers }, ({ responseHeaders }) => {
      headers = responseHeaders ?? headers;
    });
    const listed = Object.entries(headers).map(([name, value]): [string, string] => [name, String(value)]);
    return new Response(answer.body, { status: answer.status, headers: listed });
  }

  /**
   * A context of its own forgets all when the browser ends, and none of its pages can be shown as a window. Pages that
   * capture something never are.
   */
  async function contextId(): Promise<string | undefined> {
    // With a person looking on, `persist:main` shares the browser's own context, but gets a
    // separate one once a display handler is set. That handler therefore has to be set before the
    // first page opens, or the page lands in the shared context.
    const isSeen = shown && partition.startsWith('persist:') && !chooseDisplay;
    if (!partition || isSeen) return undefined;
    context ??= browser()
      .devtools.send('Target.createBrowserContext')
      .then(({ browserContextId }) => browserContextId);
    return context;
  }

  return {
    partition,
    protocol: createProtocol(partition, finish),
    on(_event, listener) {
      // One listener is kept: a later one takes the place of the former.
      willDownload = listener;
    },
    setPermissionRequestHandler(handler) {
      ask = handler ?? ALLOW_ALL;
    },
    setPermissionCheckHandler(handler) {
      check = handler ?? (() => true);
    },
    setDevicePermissionHandler() {},
    setDisplayMediaRequestHandler(handler) {
      chooseDisplay = handler;
    },
    captureRights(page) {
      // The chooser is fixed at this moment, while the permission handlers are read at each
      // question.
      const choose = chooseDisplay;
      if (!choose) return undefined;
      return {
        microphone: () => allows(page, 'media'),
        async loopback() {
          // Permission comes first: the application isn't asked to choose a display for a page
          // that may not capture one.
          if (!allows(page, 'display-capture')) return false;
          const streams = await new Promise<Electron.Streams | null>((answer) => choose({}, answer));
          // Sound alone is not enough: the application has to name a video source along with
          // `loopback`.
          return streams?.video !== undefined && streams.audio === 'loopback';
        },
      };
    },
    webRequest: {
      onBeforeRequest(listener) {
        beforeRequest = listener;
      },
      onHeadersReceived(listener) {
        headersReceived = listener;
      },
    },
    requestFilter(page) {
      // Whether there is a filter at all is settled here. The filter itself looks up the listener
      // at each request, so a replaced one takes effect, and after a removal everything passes.
      if (!beforeRequest) return undefined;
      const { id: webContentsId } = page;
      return (url) => {
        let allowed = true;
        beforeRequest?.({ url, webContentsId }, ({ cancel }) => {
          // An answer without `cancel` lets the request through, as does a listener that gives
          // none before it returns.
          allowed = !cancel;
        });
        return allowed;
      };
    },
    async applyPermissions(page) {
      // One permission can stand for several of Chromium's: if `media` is allowed, both
      // audioCapture and videoCapture are granted.
      const permissions = PERMISSIONS.flatMap(([permission, names]) =>
        allows(page, permission) ? names : [],
      );
      const browserContextId = await contextId();
      const { devtools } = browser();
      const downloads = { behavior: downloadBehavior(), downloadPath: folders.downloads };
      // Without a context of its own the grant goes to the browser's default context, and the
      // download behaviour there is left untouched.
      await Promise.all([
        devtools.send('Browser.grantPermissions', { permissions, browserContextId }),
        browserContextId && devtools.send('Browser.setDownloadBehavior', { ...downloads, browserContextId }),
      ]);
    },
    openPage: async (place) => openWindow(place, await contextId()),
    async clearData() {
      const browserContextId = await contextId();
      // Forgotten before it is disposed of, so that a page opened from now on gets a new context
      // and not the one that is going away.
      context = undefined;
      if (!browserContextId) throw new Error('The storage of the main windows is not cleared.');
      await browser().devtools.send('Target.disposeBrowserContext', { browserContextId });
    },
  };
}

/**
 * One session for each partition name, so handlers set through one lookup hold for everybody who
 * asks for the same name.
 */
const sessions = new Map<string, Session>();

export function sessionOf(partition: string): Session {
  const known = sessions.get(partition) ?? createSession(partition);
  sessions.set(partition, known);
  return known;
}

export const session = {
  get defaultSession() {
    requireReady('session');
    // As long as `waysOut` is null or undefined, the promise never settles and the caller keeps
    // waiting.
    return { resolveProxy: async () => system.waysOut ?? new Promise<string>(() => {}) };
  },
  fromPartition(partition: string): Session {
    requireReady('session');
    return sessionOf(partition);
  },
};

/** Schemes are registered before the application is ready. */
export const { protocol } = sessionOf('');
