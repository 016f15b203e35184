/**
 * Drives the whole application from a test, as a person in front of the computer would. Its windows are pages of
 * Playwright; the desktop page holds the tray item, menus, dialogs and notifications.
 *
 *   const application = await startApplication({ platform: 'darwin', services });
 *   const window = await application.page(/index\.html/);
 *   await window.getByLabel('E-mail').fill('anna@example.com');
 *   await application.desktop.getByRole('menuitem', { name: 'Quit Noriva' }).click();
 *   await application.exited;
 */
import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BrowserContext, chromium, type Page } from 'playwright-core';
import { freeRedirect } from '../../../main/account/sign-in/free-redirect.fixture.ts';
import type { PlayedPlatform } from '../computer/platform.ts';
import type { SystemState } from '../computer/system.ts';
import type { Controls } from './controls.ts';
import type { Answer, Command, Welcome } from './driven.ts';
import { plainLine } from './plain-line.ts';

export interface StartOptions {
  /** A Mac, unless the test says otherwise. */
  platform?: PlayedPlatform | 'linux';
  /** The person's home folder. A test that starts the application twice on the same data names its own. */
  home?: string;
  /** The origin of the stand-in services. */
  services?: string;
  arguments?: string[];
  environment?: Record<string, string>;
  /** How the computer is when the application starts. */
  system?: Partial<SystemState>;
  /** The built core, for a test that has another than the application's. */
  core?: string;
  /** The Node program that runs it, where it needs a newer one. */
  node?: string;
}

export interface RunningApplication {
  /** What the system shows outside the windows. */
  desktop: Page;
  /** Does something to the computer, such as `control('suspend')`, and answers when that has taken effect. */
  control: Control;
  /** Waits for a page whose address matches: a window's, or one that was opened in the browser. */
  page: (address: RegExp) => Promise<Page>;
  /** Starts the application once more while it runs; the later start hands its arguments over and ends. */
  startAgain: (...args: string[]) => Promise<void>;
  /** What the application has written so far. */
  log: () => string;
  /** The warnings and errors among that. */
  complaints: () => string;
  /** Its exit code once it has ended; none where it was killed. */
  exited: Promise<number | null>;
  /** Ends it at once, as a crash would. */
  kill: () => Promise<void>;
  /** For the end of a test: leaves nothing running, and no home folder that was made for the run. */
  stop: () => Promise<void>;
}

type Control = <Name extends keyof Controls>(
  name: Name,
  ...args: Parameters<Controls[Name]>
) => Promise<Awaited<ReturnType<Controls[Name]>>>;

/** A slow machine may take its time, as long as what is waited for comes. */
const PATIENCE_MS = 60_000;
const LOOK_AGAIN_MS = 20;
const STOP_TIMEOUT_MS = 5_000;

export async function startApplication(options: StartOptions = {}): Promise<RunningApplication> {
  const home = options.home ?? (await mkdtemp(join(tmpdir(), 'noriva-home-')));
  const environment = { NORIVA_REDIRECT: await freeRedirect(), ...options.environment };
  const start = (args: string[]) => launch({ ...options, home, environment, arguments: args });
  const core = start(options.arguments ?? []);
  let log = '';
  let complaints = '';
  core.stderr?.on('data', (text: Buffer) => (complaints += text));
  core.stdout?.on('data', (text: Buffer) => (log += text));
  core.stderr?.on('data', (text: Buffer) => (log += text));
  // Its browser has the same output, and may write to the home folder until that is closed.
  const exited = once(core, 'close').then(([code]): number | null => code);

  const welcome = await Promise.race([welcomeFrom(core), exited]);
  if (typeof welcome !== 'object' || !welcome) {
    await tidyUp();
    throw new Error(`The application ended with ${welcome}:\n${log}`);
  }
  const browser = await chromium.connectOverCDP(await plainLine(welcome.browser), { noDefaults: true });
  const [context] = browser.contexts();
  if (!context) throw new Error('Chromium has no windows.');
  context.setDefaultTimeout(PATIENCE_MS);
  // In a window of its own: pages behind another tab are hardly ever drawn.
  const devtools = await browser.newBrowserCDPSession();
  await devtools.send('Target.createTarget', { url: 'about:blank#desktop', newWindow: true });
  const desktop = await pageAt(context, /#desktop$/);
  // Whoever looks for something on it waits for that; the application's own first page has precedence.
  desktop.goto(welcome.desktop).catch(() => {});

  async function tidyUp(): Promise<void> {
    if (!options.home) await removeHome(home);
  }

  const control = controlOf(core);
  async function kill(): Promise<void> {
    core.kill('SIGKILL');
    await exited;
  }

  return {
    desktop,
    control,
    page: (address) => pageAt(context, address),
    async startAgain(...args) {
      await once(start(args), 'exit');
    },
    log: () => log,
    complaints: () => complaints,
    exited,
    kill,
    async stop() {
      const patience = setTimeout(kill, STOP_TIMEOUT_MS);
      core.kill();
      await exited;
      clearTimeout(patience);
      await browser.close();
      await tidyUp();
    },
  };
}

/** The programs that the application started end a moment after it, and may write until then. */
export function removeHome(home: string): Promise<void> {
  return rm(home, { recursive: true, force: true, maxRetries: 10 });
}

function launch({
  home,
  arguments: args,
  system = {},
  platform = 'darwin',
  services,
  environment,
  core = builtCore(),
  node = process.execPath,
}: StartOptions & { home: string }) {
  return fork(core, args, {
    env: {
      ...process.env,
      NORIVA_HEADLESS: '1',
      NORIVA_HOME_FOLDER: home,
      NORIVA_DESKTOP_HOME: join(home, '.noriva-desktop'),
      NORIVA_SYSTEM: JSON.stringify(system),
      NORIVA_PLAYS: platform,
      ...(services && { NORIVA_SERVICES: services }),
      ...environment,
    },
    execPath: node,
    execArgv: [],
    silent: true,
  });
}

/** Each run of the tests, the benchmarks or the tour builds the application for itself. */
export function builtCore(): string {
  const application = process.env.NORIVA_BUILT;
  if (!application) throw new Error('The application is not built: run this through npm test.');
  return join(application, 'core/entry.js');
}

async function welcomeFrom(core: ChildProcess): Promise<Welcome> {
  const [welcome] = await once(core, 'message');
  return welcome;
}

async function pageAt(context: BrowserContext, address: RegExp): Promise<Page> {
  const deadline = Date.now() + PATIENCE_MS;
  while (Date.now() < deadline) {
    const found = context.pages().find((page) => address.test(page.url()));
    if (found) return found;
    await new Promise((resolve) => setTimeout(resolve, LOOK_AGAIN_MS));
  }
  throw new Error(`No page at ${address}, only ${context.pages().map((page) => page.url())}`);
}

function controlOf(core: ChildProcess): Control {
  let lastId = 0;
  const answers = new Map<number, (value: never) => void>();
  core.on('message', ({ id, value }: Answer) => {
    answers.get(id)?.(value);
    answers.delete(id);
  });
  return (name, ...args) =>
    new Promise((resolve) => {
      lastId += 1;
      answers.set(lastId, resolve);
      core.send({ id: lastId, name, args } satisfies Command);
    });
}
