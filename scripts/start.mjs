/**
 * npm start: the application as a person uses it, on a machine that may have nothing of it yet. Where Electron's
 * own program is installed it shows the windows, else the system's Chromium does.
 */
import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { buildDatabaseFor, electronProgram, installBrowser, installPackages, ROOT } from './prepare.mjs';

installPackages();
const electron = electronProgram();
if (!electron) installBrowser();
buildDatabaseFor(electron);

const { buildApplication, buildNode } = await import('./build.mjs');
await buildApplication({ desktop: electron ? 'electron' : 'standin', services: 'standin' });
await buildNode({ services: join(ROOT, 'standins/services/run.ts') }, join(ROOT, 'dist'));

const environment = {
  NORIVA_SERVICES: 'http://127.0.0.1:8764',
  NORIVA_SERVICES_FOLDER: join(ROOT, 'node_modules/.cache/noriva-services'),
  ...process.env,
};
const services = spawn(process.execPath, ['dist/services.js'], {
  cwd: ROOT,
  env: environment,
  stdio: 'inherit',
});
const application = spawn(electron ?? process.execPath, [electron ? '.' : 'dist/core/entry.js'], {
  cwd: ROOT,
  env: environment,
  stdio: 'inherit',
});

application.once('exit', (code) => {
  services.kill();
  process.exitCode = code ?? 0;
});
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => application.kill(signal));
