import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { PageLocation } from '../../bridge/sender-check.ts';

/** The bundled core lies in dist/core, beside the pages and the scripts that run in their processes. */
const BUNDLE = fileURLToPath(new URL('..', import.meta.url));

/** The main window's page. A page server may serve it while pages are being worked on. */
export function pageLocation(isPackaged: boolean, server = process.env.NORIVA_PAGE_SERVER): PageLocation {
  if (!isPackaged && server) return { kind: 'url', url: server };
  return { kind: 'file', path: join(BUNDLE, 'pages/window/index.html') };
}

export function bridgeScript(window: 'main-window'): string {
  return join(BUNDLE, 'bridge', `${window}.cjs`);
}
