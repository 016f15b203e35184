/** The hidden page that draws. It has a session of its own, and with it a process; and it reaches nothing. */
import { app, session, WebContentsView } from 'electron';
import { applySandboxPolicy, SANDBOX_WEB_PREFERENCES } from '../sandbox/sandbox-policy.ts';
import { notFound } from '../scheme/file-response.ts';
import type { DrawingPage } from './svg-drawer.ts';

const PARTITION = 'noriva-drawings';

let isSecured = false;

export async function openDrawingPage(): Promise<DrawingPage> {
  if (!isSecured) {
    const nothing = { baseOf: () => undefined, serve: async () => notFound() };
    applySandboxPolicy(session.fromPartition(PARTITION), nothing);
  }
  isSecured = true;
  const webPreferences = { ...SANDBOX_WEB_PREFERENCES, partition: PARTITION, javascript: true };
  // Whoever holds the page holds the view: without it, the page would go.
  const view = new WebContentsView({ webPreferences });
  await view.webContents.loadURL('data:text/html,');
  return {
    run: (script) => view.webContents.executeJavaScript(script),
    bytes() {
      const process = app.getAppMetrics().find(({ pid }) => pid === view.webContents.getOSProcessId());
      return (process?.memory.workingSetSize ?? 0) * 1024;
    },
    close: () => view.webContents.close(),
    kill() {
      view.webContents.forcefullyCrashRenderer();
      view.webContents.close();
    },
  };
}
