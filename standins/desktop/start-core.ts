/** The core's entry where this desktop takes Electron's place: Chromium begins to start before anything else is read. */
import './browser/browser.ts';

await import('../../main/entry.ts');
