/**
 * What HTML from an agent or from the library may do: be looked at. It runs no script and loads nothing but itself and
 * the files beside it. The view's settings, the content policy and the request filter each hold that on their own.
 */
import type { Session, WebPreferences } from 'electron';
import { FILE_SCHEME } from '../scheme/file-address.ts';

/** Without "persist:" it is kept in memory only. */
export const SANDBOX_PARTITION = 'noriva-agent-output-html';

export const SANDBOX_CSP =
  "default-src 'none'; img-src data: noriva-file:; style-src 'unsafe-inline' noriva-file:; font-src data: noriva-file:; media-src noriva-file:";

export const SANDBOX_WEB_PREFERENCES = {
  partition: SANDBOX_PARTITION,
  sandbox: true,
  contextIsolation: true,
  nodeIntegration: false,
  nodeIntegrationInWorker: false,
  nodeIntegrationInSubFrames: false,
  webSecurity: true,
  allowRunningInsecureContent: false,
  javascript: false,
  webviewTag: false,
  spellcheck: false,
  navigateOnDragDrop: false,
  disableDialogs: true,
  // It would take the keyboard from whoever types in the window's page.
  focusOnNavigation: false,
} as const satisfies WebPreferences;

export interface SandboxContent {
  /** The address below which the view with this page may load. */
  baseOf: (pageId: number) => string | undefined;
  serve: (request: Request) => Promise<Response>;
}

export function applySandboxPolicy(session: Session, { baseOf, serve }: SandboxContent): void {
  session.webRequest.onBeforeRequest(({ url, webContentsId }, answer) => {
    answer({ cancel: !allowRequest(url, webContentsId === undefined ? undefined : baseOf(webContentsId)) });
  });
  session.webRequest.onHeadersReceived(({ responseHeaders = {} }, answer) => {
    const others = Object.entries(responseHeaders).filter(
      ([name]) => name.toLowerCase() !== 'content-security-policy',
    );
    answer({ responseHeaders: { ...Object.fromEntries(others), 'Content-Security-Policy': [SANDBOX_CSP] } });
  });
  session.protocol.handle(FILE_SCHEME, serve);
  // A link that saves a data address is no navigation, needs no script, and passes the filter.
  session.on('will-download', (event) => event.preventDefault());
  session.setPermissionRequestHandler((_page, _permission, answer) => answer(false));
  session.setPermissionCheckHandler(() => false);
  session.setDevicePermissionHandler(() => false);
}

export function allowRequest(url: string, base: string | undefined): boolean {
  return url.startsWith('data:') || (base !== undefined && url.startsWith(base));
}
