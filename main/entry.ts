/**
 * The first code of the process. It settles what the whole run depends on, in an order that matters: who the
 * application is, which back end it talks to, and that it is the only one running. Then the services are built.
 */
import { homedir } from 'node:os';
import { app, protocol } from 'electron';
import type { Environment } from './account/build-settings.ts';
import { adoptDesktopHome, resolveEnvironment } from './account/environments.ts';
import { network } from './base/network.ts';
import { messageOf } from './base/values/message-of.ts';
import { createSenderCheck } from './bridge/sender-check.ts';
import { registerFileScheme } from './files/scheme/file-protocol.ts';
import { startAnalytics } from './shell/analytics/analytics.ts';
import { ANALYTICS_PROJECT } from './shell/analytics/analytics-project.ts';
import { appUserModelId, buildCommit } from './shell/life/build-identity.ts';
import { adoptDevIdentity } from './shell/life/development-identity.ts';
import { createRecentErrors, keepPageErrors, keepRecentErrors } from './shell/logs/recent-errors.ts';
import { rendererLocation } from './shell/windows/page-location.ts';
import { start } from './start.ts';

if (!app.isPackaged) adoptDevIdentity(app);
const target = chosenEnvironment();
const commit = buildCommit(app.getAppPath());
if (commit) app.setAboutPanelOptions({ applicationVersion: app.getVersion(), version: commit.slice(0, 7) });
adoptDesktopHome(target, { home: homedir(), appName: app.getName() });

const location = rendererLocation(app.isPackaged);
const recentErrors = createRecentErrors();
keepRecentErrors(recentErrors, console);
app.on('web-contents-created', keepPageErrors(recentErrors, createSenderCheck(location)));

const appId = appUserModelId(app.getName());
const analytics = startAnalytics({
  ...ANALYTICS_PROJECT,
  common: {
    platform: 'desktop',
    os: process.platform,
    app_version: app.getVersion(),
    environment: target.name,
    ...(app.isPackaged && { app_id: appId }),
  },
  fetch: network.fetch,
});
registerFileScheme(protocol);
if (app.isPackaged && process.platform === 'win32') app.setAppUserModelId(appId);

if (app.requestSingleInstanceLock()) {
  start({ target, location, appUserModelId: appId, commit, analytics, recentErrors });
} else app.quit();

/** Electron would only report the failure, and run on unseen. */
function chosenEnvironment(): Environment {
  try {
    return resolveEnvironment(process.env.NORIVA_ENV, app.isPackaged);
  } catch (failure) {
    console.error(messageOf(failure));
    process.exit(1);
  }
}
