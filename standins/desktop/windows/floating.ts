/**
 * Windows that float on a person's screen: the dictation bar, the meeting's panel and its tooltip. A browser has no
 * such window, so under X the window is taken out of the window manager's hands, where xdotool is there to do it. It
 * then has no frame, lies over the others, and takes the keys only when it is told to. It is never transparent.
 */
import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import type { Page } from '../browser/browser.ts';
import { inPassing } from '../browser/devtools.ts';
import { nativeTheme } from '../computer/native-theme.ts';
import { machine } from '../computer/platform.ts';
import type { Place } from './browser-windows.ts';
import { WALLPAPER } from './wallpaper.ts';

export interface FloatingWindow {
  place: (place: Place) => Promise<void>;
  takeKeys: () => Promise<void>;
}

/** A window that isn't X's own, as under Wayland, is never found. */
const GIVE_UP_MS = 15_000;

async function xdotool(...words: (string | number)[]): Promise<string> {
  const { stdout } = await promisify(execFile)('xdotool', words.map(String), { timeout: GIVE_UP_MS });
  return stdout.trim();
}

/** For a page that is still blank. It is out of sight afterwards; where that can't be done, nothing is answered. */
export async function setAfloat(page: Page): Promise<FloatingWindow | undefined> {
  paintWallpaper(page);
  if (machine !== 'linux') return undefined;
  await page.devtools.send('Runtime.evaluate', { expression: `document.title = '${page.targetId}'` });
  try {
    const id = await windowNamed(page.targetId);
    await xdotool('windowunmap', '--sync', id, 'set_window', '--overrideredirect', 1, id);
    return floatingWindow(id);
  } catch {
    return undefined;
  }
}

/** A search dies when any window goes while it walks through them, as Chromium's passing ones do. */
async function windowNamed(name: string): Promise<string> {
  try {
    return await xdotool('search', '--sync', '--onlyvisible', '--name', name);
  } catch (failure) {
    if (String(failure).includes('BadWindow')) return windowNamed(name);
    throw failure;
  }
}

function floatingWindow(id: string): FloatingWindow {
  /** A window that has closed meanwhile needs nothing. */
  const tell = (...words: (string | number)[]) => xdotool(...words).catch(() => '');
  /** Who gets the keys back. */
  let hadKeys: string | undefined;

  return {
    async place({ x, y, width, height, shown, focused }) {
      if (hadKeys && !focused) {
        if ((await tell('getwindowfocus')) === id) await tell('windowfocus', hadKeys);
        hadKeys = undefined;
      }
      // Each time, since a window that came to the front meanwhile lies over this one.
      const showing = shown ? ['windowmap', id, 'windowraise', id] : ['windowunmap', id];
      await tell('windowmove', id, x, y, 'windowsize', id, width, height, ...showing);
    },
    async takeKeys() {
      const holder = await tell('getwindowfocus');
      if (holder !== id) hadKeys = holder;
      await tell('windowfocus', id);
    },
  };
}

function paintWallpaper({ devtools }: Page): void {
  const paint = () => {
    const color = WALLPAPER[nativeTheme.shouldUseDarkColors ? 'dark' : 'light'];
    inPassing(devtools.send('Emulation.setDefaultBackgroundColorOverride', { color }));
  };
  paint();
  nativeTheme.on('updated', paint);
  devtools.once('close', () => nativeTheme.off('updated', paint));
}
