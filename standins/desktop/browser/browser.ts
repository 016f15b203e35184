/**
 * The Chromium that shows the windows. It starts as soon as this module is read, long before the application
 * asks for its first window, so that the two get ready side by side.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { Readable, Writable } from 'node:stream';
import { jsonOf } from '../../../main/base/values/json.ts';
import { recordOf } from '../../../main/base/values/stored-values.ts';
import { applicationEvents } from '../application/events.ts';
import { claim, waitUntilFree } from '../application/instance-lock.ts';
import { systemFolder } from '../computer/folders.ts';
import { shown } from '../computer/platform.ts';
import { connectDevTools, type DevTools, inPassing } from './devtools.ts';
import { findBrowser, findUnseenBrowser } from './find-browser.ts';

const SETTINGS = [
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-sync',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-search-engine-choice-screen',
  '--disable-features=Translate,GlobalMediaControls,WebUIOmniboxPopup,WebUIOmniboxAimPopup,SpareRendererForSitePerProcess',
  '--disable-renderer-backgrounding',
  '--disable-background-timer-throttling',
  '--disable-backgrounding-occluded-windows',
  '--hide-crash-restore-bubble',
  '--password-store=basic',
  '--use-mock-keychain',
  '--autoplay-policy=no-user-gesture-required',
  '--allow-file-access-from-files',
  '--remote-debugging-pipe',
];

/** With nobody to look on, microphones are made up and give a tone. */
const UNSEEN = [
  '--headless=new',
  '--use-fake-device-for-media-stream',
  '--use-fake-ui-for-media-stream',
  'about:blank',
];
export const DESKTOP_WIDTH = 440;
const SEEN = [
  '--test-type',
  `--window-size=${DESKTOP_WIDTH},860`,
  '--window-position=0,0',
  '--app=data:text/html,<title>Desktop</title>',
];

export interface Page {
  devtools: DevTools;
  targetId: string;
}

interface Browser {
  devtools: DevTools;
  /** Where a test can take part; only a driven application has one. */
  endpoint: Promise<string>;
  /** The page that Chromium opens by itself. */
  firstPage: Promise<Page>;
  pageOf: (targetId: string) => Promise<Page>;
  close: () => Promise<void>;
}

/** A second start ends before it needs a window, and must leave the first one's browser alone. */
let running = claim(systemFolder) ? start(join(systemFolder, 'browser')) : undefined;

export function browser(): Browser {
  running ??= start(mkdtempSync(join(tmpdir(), 'noriva-browser-')));
  return running;
}

function start(profile: string): Browser {
  waitUntilFree(profile);
  offerNoTranslation(profile);
  const program = spawn(
    shown ? findBrowser() : findUnseenBrowser(),
    [
      ...SETTINGS,
      ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
      ...(process.send ? ['--remote-debugging-port=0'] : []),
      `--user-data-dir=${profile}`,
      ...(shown ? SEEN : UNSEEN),
    ],
    // With the application's own output in their hands, its driver knows when the last of these processes has gone.
    { stdio: ['ignore', 'inherit', 'pipe', 'pipe', 'pipe'] },
  );
  const ended = once(program, 'close');
  const [, , words, commands, answers] = program.stdio;
  if (!(commands instanceof Writable && answers instanceof Readable)) {
    throw new Error('Chromium cannot be reached.');
  }
  const { browser: devtools, attach } = connectDevTools(commands, answers);
  /** A page that is led away before its blank document is there crashes: the first answer tells that it is. */
  async function pageOf(targetId: string): Promise<Page> {
    const page = await attach(targetId);
    await page.send('Page.enable');
    return { targetId, devtools: page };
  }
  program.once('exit', () => applicationEvents.emit('desktop-closed'));

  return {
    devtools,
    endpoint: new Promise((resolve) => {
      words?.on('data', (text: Buffer) => {
        const address = /DevTools listening on (ws:\S+)/.exec(text.toString())?.[1];
        if (address) resolve(address);
      });
    }),
    firstPage: firstTarget(devtools).then(pageOf),
    pageOf,
    /** Until every process of the browser has let go of its output, some still write what pages have stored. */
    async close() {
      if (program.exitCode === null) inPassing(devtools.send('Browser.close'));
      await ended;
    },
  };
}

/** Chromium would lay its offer over a window in another language than its own. */
function offerNoTranslation(profile: string): void {
  const file = join(profile, 'Default', 'Preferences');
  const kept = existsSync(file) ? recordOf(jsonOf(readFileSync(file, 'utf8'))) : {};
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, JSON.stringify({ ...kept, translate: { enabled: false } }));
}

function firstTarget(devtools: DevTools): Promise<string> {
  return new Promise((resolve) => {
    devtools.on('Target.targetCreated', ({ targetInfo }) => {
      if (targetInfo.type === 'page') resolve(targetInfo.targetId);
    });
    inPassing(devtools.send('Target.setDiscoverTargets', { discover: true }));
  });
}

export function browserEndpoint(): Promise<string> | undefined {
  return running?.endpoint;
}

export function closeBrowser(): Promise<void> {
  return running?.close() ?? Promise.resolve();
}

export function closePage({ targetId }: Pick<Page, 'targetId'>): void {
  inPassing(browser().devtools.send('Target.closeTarget', { targetId }));
}
