/**
 * The Mac's "Software Update" window: what a check found, how a download goes, and the restart. Its page has no
 * bridge. Each of its buttons is a link that leads nowhere, and that the core takes for what was pressed.
 */
import { BrowserWindow, Notification, nativeTheme } from 'electron';
import { t } from '../../../catalogs/app-language.ts';
import { updatePage } from './update-page.ts';
import { describeUpdate, type UpdateView } from './update-view.ts';

const SCHEME = 'noriva-update:';
const WIDTH = 380;
const FIRST_HEIGHT = 180;

export interface UpdateWindowActions {
  restart: () => void;
  quit: () => void;
  check: () => void;
}

export interface UpdateWindow {
  /** Opens the window, or brings it forward. */
  present: (view: UpdateView) => void;
  /** Draws where the window is open, and opens none. */
  update: (view: UpdateView) => void;
  isOpen: () => boolean;
  /** Says that a download is ready to somebody who doesn't look. */
  notifyReady: (version: string) => void;
}

export function createUpdateWindow({ restart, quit, check }: UpdateWindowActions): UpdateWindow {
  let latest: UpdateView = { kind: 'checking' };
  let open: OpenWindow | undefined;
  /** Held on to: a notification that nothing refers to is collected, and its click with it. */
  let notice: Notification | undefined;

  const isOpen = () => open !== undefined && !open.window.isDestroyed();

  function openWindow(): void {
    const window = createWindow();
    const opened: OpenWindow = { window, loaded: false };
    open = opened;
    window.once('closed', () => {
      if (open === opened) open = undefined;
    });
    window.webContents.on('will-navigate', (event) => {
      event.preventDefault();
      if (event.url.startsWith(SCHEME)) act(event.url.slice(SCHEME.length), window);
    });
    window.webContents.once('did-finish-load', async () => {
      opened.loaded = true;
      await draw().catch(reportFailure);
      if (!window.isDestroyed()) window.show();
    });
    void window.loadURL(updatePage());
  }

  function act(action: string, window: BrowserWindow): void {
    if (action === 'retry') check();
    else window.close();
    if (action === 'restart') restart();
    if (action === 'quit') quit();
  }

  /** The view may hold words from outside: they reach the page as values and are set there as text. */
  async function draw(): Promise<void> {
    if (!open?.loaded || !isOpen()) return;
    const { window } = open;
    const screen = JSON.stringify(describeUpdate(latest));
    const { width, height } = await window.webContents.executeJavaScript(`render(${screen}, ${WIDTH})`);
    if (!window.isDestroyed()) window.setContentSize(width, height);
  }

  function update(view: UpdateView): void {
    latest = view;
    draw().catch(reportFailure);
  }

  return {
    isOpen,
    update,
    present(view) {
      update(view);
      if (!open || !isOpen()) return openWindow();
      if (open.window.isMinimized()) open.window.restore();
      // One that still loads shows itself as soon as there is something to see.
      if (open.loaded) open.window.show();
    },
    notifyReady(version) {
      notice = new Notification({ title: t('updates.ready', { version }), body: t('updates.restart-body') });
      notice.on('click', check);
      notice.show();
    },
  };
}

interface OpenWindow {
  window: BrowserWindow;
  loaded: boolean;
}

function reportFailure(failure: unknown): void {
  console.warn('[updates] cannot draw the update window:', failure);
}

function createWindow(): BrowserWindow {
  const window = new BrowserWindow({
    width: WIDTH,
    height: FIRST_HEIGHT,
    useContentSize: true,
    resizable: false,
    minimizable: false,
    maximizable: false,
    fullscreenable: false,
    show: false,
    title: t('updates.window'),
    backgroundColor: nativeTheme.shouldUseDarkColors ? '#17191e' : '#ffffff',
    webPreferences: { sandbox: true, contextIsolation: true, nodeIntegration: false },
  });
  window.webContents.setWindowOpenHandler(() => ({ action: 'deny' }));
  return window;
}
