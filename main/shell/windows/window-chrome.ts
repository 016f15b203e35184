/** How the edge of a main window looks: as much the system's own as each system allows. */
import { release } from 'node:os';
import type { BrowserWindowConstructorOptions } from 'electron';

export const TITLE_BAR_HEIGHT = 52;
const TRAFFIC_LIGHTS = { x: 18, y: 18 };
const CLEAR = '#00000000';
/** The first build of Windows that draws the Mica material behind a window. */
const MICA_BUILD = 22621;

export interface ChromeOptions {
  platform: NodeJS.Platform;
  dark: boolean;
  osRelease?: string;
}

export function windowChrome({
  platform,
  dark,
  osRelease = release(),
}: ChromeOptions): BrowserWindowConstructorOptions {
  if (platform === 'darwin') {
    return {
      titleBarStyle: 'hiddenInset',
      trafficLightPosition: TRAFFIC_LIGHTS,
      vibrancy: 'sidebar',
      visualEffectState: 'followWindow',
      backgroundColor: CLEAR,
    };
  }
  return {
    titleBarStyle: 'hidden',
    titleBarOverlay: { color: CLEAR, symbolColor: windowButtonSymbol(dark), height: TITLE_BAR_HEIGHT },
    ...(hasMica(osRelease)
      ? { backgroundMaterial: 'mica', backgroundColor: CLEAR }
      : { backgroundColor: windowBackground(dark) }),
  };
}

export function hasMica(osRelease: string): boolean {
  const [major, , build] = osRelease.split('.').map(Number);
  return major === 10 && (build ?? 0) >= MICA_BUILD;
}

export function windowButtonSymbol(dark: boolean): string {
  return dark ? '#fcfcfc' : '#18181b';
}

export function windowBackground(dark: boolean): string {
  return dark ? '#18181b' : '#ffffff';
}
