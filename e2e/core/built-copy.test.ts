/**
 * What `npm run build` makes for people to install: the real core, which knows the real services and nothing of the
 * stand-ins. It lies where it finds no packages but its own. Only `electron` is replaced, where Node and the pages
 * look for it.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { expect, onTestFinished } from 'vitest';
import { startCompanyNetwork } from '../../standins/services/company-network/company-network.ts';
import { test } from '../application.ts';
import { accountOf, mainWindow, quit, signIn } from '../person.ts';

interface BuildScript {
  scratchFolder: () => string;
  buildApplication: (options: { out: string }) => Promise<void>;
  buildNode: (input: object, folder: string, surroundings: object) => Promise<unknown>;
  buildBridgeScript: (name: string, script: string, folder: string, surroundings: object) => Promise<unknown>;
}

test('the copy that people install signs them in and syncs, also in a company’s network', async ({
  start,
  services,
}) => {
  const { scratchFolder, ...build }: BuildScript = await import(resolve('scripts/build.mjs'));
  const { newerNode } = await import(resolve('scripts/newer-node.mjs'));
  const folder = scratchFolder();
  const copy = mkdtempSync(join(tmpdir(), 'noriva-copy-'));
  onTestFinished(() => {
    for (const made of [folder, copy]) rmSync(made, { recursive: true, force: true });
  });
  const standIn = { desktop: 'standin' };
  const forPages = resolve('standins/desktop/bridge-electron.ts');
  await Promise.all([
    build.buildApplication({ out: copy }),
    build.buildNode({ electron: resolve('standins/desktop/electron.ts') }, folder, standIn),
    build.buildBridgeScript('electron', forPages, folder, standIn),
  ]);
  const core = join(copy, 'start.js');
  const entry = readFileSync(join(copy, 'core/entry.js'), 'utf8');
  const parts = Array.from(entry.matchAll(/\bimport\("(\.\/[^"]+)"\)/g), ([, part = '']) => part);
  expect(parts.length).toBeGreaterThan(1);
  writeFileSync(core, leadingTo(join(folder, 'electron.js'), parts));
  writeFileSync(join(copy, 'package.json'), readFileSync('package.json'));
  const bridges = join(copy, 'bridge');
  const before = readFileSync(join(folder, 'electron.cjs'), 'utf8');
  for (const name of readdirSync(bridges)) {
    const script = readFileSync(join(bridges, name), 'utf8');
    writeFileSync(join(bridges, name), `${before}\n${AS_ELECTRON_RUNS_IT}\n${script}`);
  }

  const company = await startCompanyNetwork(services.origin);
  onTestFinished(company.stop);
  const installed = {
    core,
    node: await newerNode(),
    platform: SYSTEMS.find((system) => system === process.platform),
    services: undefined,
    environment: company.environment,
  };
  const application = await start({ ...installed, system: { waysOut: `PROXY ${company.proxy}; DIRECT` } });
  const window = await mainWindow(application);
  // It is offered once the services were reached.
  await window.getByRole('button', { name: 'Continue with Google' }).waitFor();
  await signIn(window);
  await accountOf(window).waitFor();
  await window.getByRole('navigation').getByText('Winter prices for each harbour').waitFor();
  await expect.poll(() => services.chat.connections('user_mika')).toBe(1);
  await quit(application);
  expect(await application.exited).toBe(0);

  // The system takes its time to name the proxy, and the one of the last run is known.
  await start({ ...installed, system: { waysOut: null } });
  await expect.poll(() => services.chat.connections('user_mika')).toBe(1);
});

/** The database brings a program for each, and takes that of the system which is played. */
const SYSTEMS = ['darwin', 'win32', 'linux'] as const;

const AS_ELECTRON_RUNS_IT =
  'const module = { exports: {} }; const { exports } = module; const require = () => bridge;';

/** The core, for which `electron` is this module, and then the parts that it would load once they are needed. */
function leadingTo(standIn: string, parts: string[]): string {
  const hook = `export const resolve = (name, context, next) =>
    next(name === 'electron' ? ${JSON.stringify(pathToFileURL(standIn).href)} : name, context);`;
  return `import { register } from 'node:module';
register('data:text/javascript,' + encodeURIComponent(${JSON.stringify(hook)}));
await import('./core/entry.js');
for (const part of ${JSON.stringify(parts)}) await import('./core/' + part);`;
}
