/**
 * npm start: the application as a person uses it, on a machine that may have nothing of it yet. Where Electron's
 * own program is installed it shows the windows, else the system's Chromium does.
 */
import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { buildDatabaseFor, electronProgram, installBrowser, installPackages, ROOT } from './prepare.mjs';

const { DISPLAY, WAYLAND_DISPLAY } = process.env;
if (process.platform === 'linux' && !DISPLAY && !WAYLAND_DISPLAY) {
  console.error(
    'This machine has no screen to show Noriva on. `npm run tour` writes pictures of it instead.',
  );
  process.exit(1);
}

installPackages();
const electron = electronProgram();
if (!electron) installBrowser();
await buildDatabaseFor(electron);

const { buildForDevelopment, buildNode } = await import('./build.mjs');
const built = await buildForDevelopment({ desktop: electron ? 'electron' : 'standin' });
await buildNode({ services: join(ROOT, 'standins/services/run.ts') }, join(ROOT, 'dist'));

const environment = {
  NORIVA_SERVICES: 'http://127.0.0.1:8764',
  NORIVA_SERVICES_FOLDER: join(ROOT, 'node_modules/.cache/noriva-services'),
  ...process.env,
  // Never the state folder of a real daemon, whose pairing the stand-in would replace with its own.
  NORIVA_DESKTOP_HOME: join(ROOT, 'node_modules/.cache/noriva-agents'),
};
const services = spawn(process.execPath, ['dist/services.js'], {
  cwd: ROOT,
  env: environment,
  stdio: 'inherit',
});
const application = spawn(electron ?? process.execPath, [electron ? built : join(built, 'core/entry.js')], {
  cwd: ROOT,
  env: environment,
  stdio: 'inherit',
});

application.once('exit', (code) => {
  services.kill();
  process.exitCode = code ?? 0;
});
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => application.kill(signal));
