/**
 * npm start: the application as a person uses it, on a machine that may have nothing of it yet. Where Electron's
 * own program is installed it shows the windows, else the system's Chromium does.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import {
  buildDatabase,
  electronProgram,
  freePort,
  installBrowser,
  installPackages,
  installScreen,
  ROOT,
} from './prepare.mjs';

const { DISPLAY, WAYLAND_DISPLAY } = process.env;
const needsScreen = process.platform === 'linux' && !DISPLAY && !WAYLAND_DISPLAY;
if (needsScreen && !installScreen()) {
  console.error(
    'This machine has no screen to show Noriva on. `npm run tour` writes pictures of it instead.',
  );
  process.exit(1);
}

installPackages();
const electron = electronProgram();
if (!electron) {
  installBrowser();
  await buildDatabase();
}

const { buildForDevelopment, buildNode } = await import('./build.mjs');
// Where a bundle finds the packages. Their own folder is emptied when they change, and the accounts are to stay.
const folder = process.env.NORIVA_START_FOLDER ?? join(ROOT, '.started');
const workspace = join(folder, 'noriva-started');
const built = await buildForDevelopment({ workspace, desktop: electron ? 'electron' : 'standin' });
await buildNode({ services: join(ROOT, 'standins/services/run.ts') }, workspace);

// Until the application is there, this process ends by itself, and its screen with it.
let application;
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
  process.on(signal, () => (application ? application.kill() : process.exit(1)));
}
const screen = needsScreen && (await (await import('./screen.mjs')).startScreen());

const address = new URL(process.env.NORIVA_SERVICES ?? 'http://127.0.0.1:8764');
address.port = await freePort(Number(address.port));
const environment = {
  NORIVA_SERVICES_FOLDER: join(folder, 'noriva-services'),
  ...process.env,
  NORIVA_SERVICES: address.origin,
  // Never the state folder of a real daemon, whose pairing the stand-in would replace with its own.
  NORIVA_DESKTOP_HOME: join(folder, 'noriva-agents'),
  ...(screen && { DISPLAY: screen.display }),
};
const services = spawn(process.execPath, [join(workspace, 'services.js')], {
  cwd: ROOT,
  env: environment,
  stdio: 'inherit',
});
application = spawn(electron ?? process.execPath, [electron ? built : join(built, 'core/entry.js')], {
  cwd: ROOT,
  env: environment,
  stdio: 'inherit',
});

if (screen) console.log(`This machine has no screen, so Noriva has one of its own. Open ${screen.address}\n`);

const servicesEnded = once(services, 'exit');
application.once('exit', async (code) => {
  services.kill();
  await servicesEnded;
  process.exit(code ?? 0);
});
