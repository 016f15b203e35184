/**
 * The user guide in a window of its own, read as the person who is signed in. It shows pages of the web: they have no
 * way to the core, are allowed nothing, and lead nowhere but to each other. What else they link to opens in the
 * browser. What the site stores outlives the application, and is gone when the person signs out.
 */
import { BrowserWindow, session, type WebContents } from 'electron';
import { openInBrowser } from '../windows/open-in-browser.ts';
import { guideUrl, inGuide } from './guide-site.ts';

const GUIDE_PARTITION = 'persist:guide';

export interface GuideWindowDeps {
  /** Of the documentation site. */
  origin: string;
  /** A token minted just now. */
  sessionToken: () => Promise<string>;
  log: Pick<Console, 'debug'>;
}

export interface GuideWindow {
  /** Settles when the page has loaded, or has failed to. */
  open: (path?: string) => Promise<void>;
  end: () => Promise<void>;
}

export function createGuideWindow({ origin, sessionToken, log }: GuideWindowDeps): GuideWindow {
  let guide: BrowserWindow | undefined;

  function openWindow(): BrowserWindow {
    const window = createWindow(origin);
    window.once('closed', () => {
      if (guide === window) guide = undefined;
    });
    guide = window;
    return window;
  }

  return {
    async open(path) {
      const token = await sessionToken().catch(() => undefined);
      if (token === undefined) {
        log.debug('[guide] Not opened: no session token.');
        return;
      }
      if (guide?.isMinimized()) guide.restore();
      guide?.focus();
      const window = guide ?? openWindow();
      // Only this load tells who reads. Links within the guide are followed without the token.
      const extraHeaders = `Authorization: Bearer ${token}\n`;
      await window.loadURL(guideUrl(origin, path), { extraHeaders }).catch(() => undefined);
    },

    async end() {
      guide?.destroy();
      guide = undefined;
      await session
        .fromPartition(GUIDE_PARTITION)
        .clearData()
        .catch(() => undefined);
    },
  };
}

function createWindow(origin: string): BrowserWindow {
  const window = new BrowserWindow({
    width: 1100,
    height: 800,
    minWidth: 480,
    minHeight: 400,
    show: false,
    title: 'Noriva',
    autoHideMenuBar: true,
    webPreferences: {
      partition: GUIDE_PARTITION,
      contextIsolation: true,
      sandbox: true,
      nodeIntegration: false,
      webviewTag: false,
      spellcheck: false,
    },
  });
  window.once('ready-to-show', () => window.show());
  window.on('page-title-updated', (event) => event.preventDefault());
  keepInGuide(window.webContents, origin);
  return window;
}

function keepInGuide(page: WebContents, origin: string): void {
  const stay = (event: Electron.Event<{ url: string; isMainFrame: boolean }>) => {
    if (!event.isMainFrame || inGuide(event.url, origin)) return;
    event.preventDefault();
    openInBrowser(event.url);
  };
  page.on('will-navigate', stay);
  page.on('will-redirect', stay);
  page.setWindowOpenHandler(({ url }) => {
    openInBrowser(url);
    return { action: 'deny' };
  });
  page.on('will-attach-webview', (event) => event.preventDefault());
  // Most of what a page can do is asked for only where the check before it says no.
  page.session.setPermissionCheckHandler(() => false);
  page.session.setPermissionRequestHandler((_page, _permission, answer) => answer(false));
}
