import { join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import type { PageLocation } from '../../bridge/sender-check.ts';

/** The bundled core lies in dist/core, beside the pages and the scripts that run in their processes. */
const BUNDLE = fileURLToPath(new URL('..', import.meta.url));

/** The main window's page. A page server may serve it while pages are being worked on. */
export function rendererLocation(isPackaged: boolean, server = process.env.NORIVA_PAGE_SERVER): PageLocation {
  if (!isPackaged && server) return { kind: 'url', url: server };
  return { kind: 'file', path: join(BUNDLE, 'pages/window/index.html') };
}

/** Another page of the application, such as "meeting-capture/index.html": its folder lies beside the main window's. */
export function pageAddress(location: PageLocation, page: string): string {
  return new URL(`../${page}`, location.kind === 'url' ? location.url : pathToFileURL(location.path)).href;
}

export function bridgeScript(
  window: 'main-window' | 'dictation-bar' | 'meeting-capture' | 'meeting-panel',
): string {
  return join(BUNDLE, 'bridge', `${window}.cjs`);
}
