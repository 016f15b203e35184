/**
 * Bundles the core, the scripts that run in page processes, and the pages into dist/.
 *
 *   npm run build                 for Electron's own program, with the real services
 *   buildForDevelopment({ … })    what this machine lacks is replaced at the import, or by a stand-in program
 */
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { cp, mkdir, rm, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import react from '@vitejs/plugin-react';
import { build } from 'vite';
import { databaseHere, ROOT } from './prepare.mjs';

const at = (...path) => join(ROOT, ...path);

const DATABASE = 'better-sqlite3-multiple-ciphers';

/** Not in the bundle: native code, and packages that look for their own files. */
const INSTALLED = [DATABASE, 'playwright-core', 'playwright-core/*'];

/** One script for each kind of window that has a bridge. */
const BRIDGE_SCRIPTS = {
  'dictation-bar': 'main/bridge/preload/dictation-bar.ts',
  'meeting-capture': 'main/bridge/preload/meeting-capture.ts',
  'meeting-panel': 'main/bridge/preload/meeting-panel.ts',
  'main-window': 'main/bridge/preload/main-window.ts',
};

/** What takes the place of the outside world where a machine doesn't have it: found at the import that leads there. */
const STAND_INS = {
  desktop: [standIn(/^electron$/, 'desktop/electron.ts')],
  services: [
    standIn(/^.*\/base\/network\.ts$/, 'services/network.ts'),
    standIn(/^.*\/update-client\.ts$/, 'services/updates/update-client.ts'),
    standIn(/^.*\/redirect-uri\.ts$/, 'services/sign-in/redirect-uri.ts'),
    standIn(/^.*\/report-project\.ts$/, 'services/report-project.ts'),
  ],
};

function standIn(find, module) {
  return { find, replacement: at('standins', module) };
}

const PAGES = {
  'dictation-bar': 'renderer/dictation-bar/index.html',
  'meeting-capture': 'renderer/meeting-capture/index.html',
  'meeting-panel': 'renderer/meeting-panel/index.html',
  'meeting-tooltip': 'renderer/meeting-panel/tooltip.html',
  window: 'renderer/window/index.html',
};

/**
 * The application with its stand-ins, laid out like the workspace in which the real daemon and helpers are made,
 * since that is where a development run looks for them. Answers the application's own folder.
 */
export async function buildForDevelopment({ workspace, desktop = 'standin' }) {
  await rm(workspace, { recursive: true, force: true });
  const out = join(workspace, 'apps/desktop');
  await Promise.all([buildApplication({ out, desktop, services: 'standin' }), buildPrograms(workspace)]);
  const about = { ...readJson('package.json'), main: 'core/entry.js' };
  await Promise.all([
    writeFile(join(out, 'package.json'), JSON.stringify(about)),
    cp(at('resources'), join(out, 'resources'), { recursive: true }),
    ...programs().map(([name, place]) => install(join(workspace, `programs/${name}.js`), join(out, place))),
  ]);
  return out;
}

/** For the driver, in a folder that goes with this process: runs side by side don't disturb one another. */
export async function buildForThisRun() {
  process.env.NORIVA_BUILT = await buildForDevelopment({ workspace: scratchFolder() });
}

/** Beside the packages, which a bundle must find. */
export function scratchFolder() {
  const cache = at('node_modules/.cache');
  mkdirSync(cache, { recursive: true });
  const folder = mkdtempSync(join(cache, 'run-'));
  process.once('exit', () => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

const readJson = (file) => JSON.parse(readFileSync(at(file), 'utf8'));
const sourceOf = (program) => at('standins/programs', program, 'main.ts');
const programs = () =>
  Object.entries(readJson('standins/programs/installed.json')).filter(([name]) => existsSync(sourceOf(name)));

async function buildPrograms(workspace) {
  const input = Object.fromEntries(programs().map(([name]) => [name, sourceOf(name)]));
  if (programs().length > 0) await buildNode(input, join(workspace, 'programs'), { services: 'standin' });
}

/** Node reads a file of any name as a script only where no package around it says otherwise. */
async function install(bundle, place) {
  await mkdir(dirname(place), { recursive: true });
  await writeFile(join(dirname(place), 'package.json'), '{ "type": "commonjs" }');
  const script = `#!${process.execPath}\nimport(${JSON.stringify(pathToFileURL(bundle).href)});\n`;
  await writeFile(place, script, { mode: 0o755 });
}

/**
 * @typedef {{ desktop?: 'electron' | 'standin', services?: 'real' | 'standin' }} Surroundings
 * @param {Surroundings & { out?: string }} options
 */
export async function buildApplication({ out = at('dist'), desktop = 'electron', services = 'real' } = {}) {
  await rm(out, { recursive: true, force: true });
  const surroundings = { desktop, services };
  const entry = desktop === 'standin' ? 'standins/desktop/start-core.ts' : 'main/entry.ts';
  const core = { entry: at(entry), 'system-certificates': at('main/base/system-certificates.ts') };
  await Promise.all([
    buildPages(join(out, 'pages')),
    buildNode(core, join(out, 'core'), surroundings),
    ...Object.entries(BRIDGE_SCRIPTS).map(([name, script]) =>
      buildBridgeScript(name, at(script), join(out, 'bridge'), surroundings),
    ),
  ]);
}

/**
 * Programs for Node or for Electron's core, each in one file with all it needs but what is installed.
 * @param {Record<string, string>} input
 * @param {Surroundings} surroundings
 */
export async function buildNode(input, outDir, { desktop = 'standin', services = 'real' } = {}) {
  // What is bundled is a module, wherever it is put.
  mkdirSync(outDir, { recursive: true });
  writeFileSync(join(outDir, 'package.json'), '{ "type": "module" }');
  const forElectron = desktop === 'electron';
  if (forElectron) await bringDatabase(join(outDir, 'database'));
  const external = [...INSTALLED, ...(forElectron ? ['electron'] : [])];
  const alias = [
    ...(desktop === 'standin' ? STAND_INS.desktop : []),
    ...(services === 'standin' ? STAND_INS.services : []),
  ];
  await build({
    ...quiet,
    resolve: { alias },
    ssr: { noExternal: true, external },
    build: {
      ssr: true,
      outDir,
      emptyOutDir: false,
      target: 'node20',
      sourcemap: true,
      rollupOptions: {
        input,
        external,
        checks: CHECKS,
        output: {
          entryFileNames: '[name].js',
          chunkFileNames: '[name].js',
          paths: { [DATABASE]: forElectron ? './database/lib/index.js' : databaseHere() },
        },
      },
    },
  });
}

/**
 * Electron has the version that comes compiled for every system. Not in a folder `node_modules`: programs that make
 * installers leave those out.
 */
function bringDatabase(folder) {
  const isSource = (path) => ['deps', 'src'].includes(basename(path));
  return cp(at(`node_modules/${DATABASE}-13`), folder, {
    recursive: true,
    filter: (path) => !isSource(path),
  });
}

/** A page's process is sandboxed: its script is one file, which finds nothing but `electron` to require. */
export function buildBridgeScript(name, entry, outDir, { desktop }) {
  const standin = desktop === 'standin';
  return build({
    ...quiet,
    resolve: { alias: standin ? [standIn(/^electron$/, 'desktop/bridge-electron.ts')] : [] },
    build: {
      outDir,
      emptyOutDir: false,
      minify: false,
      lib: { entry, formats: [standin ? 'iife' : 'cjs'], name: 'bridge', fileName: () => `${name}.cjs` },
      rollupOptions: { external: standin ? [] : ['electron'] },
    },
  });
}

function buildPages(outDir) {
  return build({
    ...quiet,
    root: at('renderer'),
    base: './',
    plugins: [react()],
    // A thread may then load its parts when it needs them, as a page does.
    worker: { format: 'es', rollupOptions: { checks: CHECKS } },
    build: {
      outDir,
      emptyOutDir: false,
      target: 'chrome140',
      modulePreload: false,
      chunkSizeWarningLimit: 4000,
      rollupOptions: {
        checks: CHECKS,
        input: Object.fromEntries(Object.entries(PAGES).map(([name, page]) => [name, at(page)])),
      },
    },
  });
}

const quiet = {
  configFile: false,
  logLevel: 'warn',
  root: ROOT,
  // A text that is parsed when it runs costs less than the same record as code, and the catalogs are large.
  json: { stringify: true, namedExports: false },
};
/** A busy machine is no reason to warn whoever starts the application. */
const CHECKS = { bundlerTimings: false };

if (process.argv[1] === fileURLToPath(import.meta.url)) await buildApplication();
