/** What Electron has on one system only is missing on the other, so that a call of it fails here as it does there. */
import { type PlayedPlatform, played } from '../computer/platform.ts';
import { systemPreferences } from '../computer/system-preferences.ts';
import { BrowserWindow } from '../windows/window.ts';
import { app } from './app.ts';

const MISSING: Record<PlayedPlatform, [owner: object, ...members: string[]][]> = {
  darwin: [
    [app, 'setAppUserModelId'],
    [BrowserWindow.prototype, 'hookWindowMessage', 'setTitleBarOverlay'],
  ],
  win32: [
    [app, 'hide', 'show'],
    [systemPreferences, 'getUserDefault', 'askForMediaAccess', 'isTrustedAccessibilityClient'],
  ],
};

for (const [owner, ...members] of MISSING[played]) {
  for (const member of members) Reflect.deleteProperty(owner, member);
}
