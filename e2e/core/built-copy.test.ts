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
import { test } from '../application.ts';
import { mainWindow, quit } from '../person.ts';

interface BuildScript {
  scratchFolder: () => string;
  buildApplication: (options: { out: string }) => Promise<void>;
  buildNode: (input: object, folder: string, surroundings: object) => Promise<unknown>;
  buildBridgeScript: (name: string, script: string, folder: string, surroundings: object) => Promise<unknown>;
}

test('the copy that people install starts, and asks them to sign in', async ({ start }) => {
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
  writeFileSync(core, leadingTo(join(folder, 'electron.js')));
  writeFileSync(join(copy, 'package.json'), readFileSync('package.json'));
  const bridges = join(copy, 'bridge');
  const before = readFileSync(join(folder, 'electron.cjs'), 'utf8');
  for (const name of readdirSync(bridges)) {
    const script = readFileSync(join(bridges, name), 'utf8');
    writeFileSync(join(bridges, name), `${before}\n${AS_ELECTRON_RUNS_IT}\n${script}`);
  }

  const application = await start({ core, node: await newerNode(), services: undefined });
  await (await mainWindow(application)).getByLabel('Email').waitFor();
  await quit(application);
  expect(await application.exited).toBe(0);
});

const AS_ELECTRON_RUNS_IT =
  'const module = { exports: {} }; const { exports } = module; const require = () => bridge;';

/** The core, for which `electron` is this module. */
function leadingTo(standIn: string): string {
  const hook = `export const resolve = (name, context, next) =>
    next(name === 'electron' ? ${JSON.stringify(pathToFileURL(standIn).href)} : name, context);`;
  return `import { register } from 'node:module';
register('data:text/javascript,' + encodeURIComponent(${JSON.stringify(hook)}));
await import('./core/entry.js');`;
}
