/** A window whose page reaches the core both ways: with a bare request, and over the application's bridge. */
import { fileURLToPath } from 'node:url';
import { app, BrowserWindow, ipcMain } from 'electron';
import { anyServices } from '../../main/bridge/joined-bridge.fixture.ts';
import { createSenderCheck } from '../../main/bridge/sender-check.ts';
import { registerIpcHandlers } from '../../main/bridge/switchboard.ts';
import { PAGE_FACTS } from '../../main/bridge/tables/page-facts.ts';

const beside = (name: string) => fileURLToPath(new URL(name, import.meta.url));
const page = beside('page.html');

const ANSWERS = new Map([
  ['short', 'yes'],
  ['long', 'x'.repeat(1_000_000)],
]);

for (const fact of Object.values(PAGE_FACTS)) {
  ipcMain.on(fact, (event) => {
    event.returnValue = false;
  });
}
ipcMain.handle('bare', (_request, key: string) => ANSWERS.get(key));
registerIpcHandlers(ipcMain, {
  ...anyServices(() => undefined),
  isTrustedSender: createSenderCheck({ kind: 'file', path: page }),
  cache: { get: (key) => ANSWERS.get(key), put: () => undefined },
});

// The sign-in asks the back end which ways there are. A core's first request loads the platform's client.
void fetch('data:,');

void app.whenReady().then(() => {
  const window = new BrowserWindow({ webPreferences: { preload: beside('bridge.cjs') } });
  return window.loadFile(page);
});
