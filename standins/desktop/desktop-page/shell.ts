/** What the application opens outside itself: addresses in the browser, files in their own programs. */
import { existsSync } from 'node:fs';
import { standInAddress } from '../../services/addresses.ts';
import { shown } from '../computer/platform.ts';
import { leadRequests } from '../pages/page-requests.ts';
import { openBrowserPage } from '../windows/browser-windows.ts';
import { noteOutside, noteRevealed } from './outside.ts';

/** Tests stay on this machine: there the browser shows only what stand-ins or the application itself answer. */
function isReachable(url: string): boolean {
  if (!/^https?:/.test(url)) return false;
  return shown || standInAddress(url) !== url || new URL(url).hostname === '127.0.0.1';
}

export const shell = {
  async openExternal(url) {
    noteOutside(url);
    if (!isReachable(url)) return;
    const page = await openBrowserPage();
    await leadRequests(page, { partition: '', headersOfDocument: () => ({}) });
    await page.devtools.send('Page.navigate', { url });
  },
  async openPath(path) {
    noteOutside(path);
    return existsSync(path) ? '' : 'The file does not exist.';
  },
  showItemInFolder: noteRevealed,
} satisfies Partial<Electron.Shell>;
