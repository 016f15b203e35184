/** What the system itself shows of a file over a main window: a quick look at it, and the ways to share it. */
import { extname } from 'node:path';
import { t } from '../../../catalogs/app-language.ts';
import type { Anchor } from '../../shell/windows/window-records.ts';
import type { WindowsPreview } from './windows-preview.ts';

export interface OwningWindow {
  previewFile: (path: string, displayName: string) => void;
  getNativeWindowHandle: () => Buffer;
}

export interface SystemViewers {
  platform: NodeJS.Platform;
  /** The main window in front. */
  window: () => OwningWindow | undefined;
  /** Only on Windows, and only where its program is installed. */
  windowsPreview: WindowsPreview | undefined;
  /** Answers the system's words for a failure, else an empty text. */
  openPath: (path: string) => Promise<string>;
  /** Pops up the share menu of macOS. */
  shareFile: (path: string, at?: Anchor) => void;
}

export function canQuickLook(platform: NodeJS.Platform): boolean {
  return platform === 'darwin';
}

export async function previewable(
  { platform, windowsPreview }: SystemViewers,
  name: string,
): Promise<boolean> {
  if (canQuickLook(platform)) return true;
  return platform === 'win32' && windowsPreview !== undefined && windowsPreview.canPreview(extname(name));
}

export async function previewPath(viewers: SystemViewers, path: string, name: string): Promise<void> {
  await showPreview(viewers, path, name, await viewers.windowsPreview?.close());
}

/** What nothing previews opens in its own application, unless a later preview has been asked for `since`. */
export async function showPreview(
  viewers: SystemViewers,
  path: string,
  name: string,
  since?: number,
): Promise<void> {
  const { platform, windowsPreview } = viewers;
  const window = viewers.window();
  if (window && canQuickLook(platform)) return window.previewFile(path, name);
  const owner = window && windowHandle(window);
  if (owner && (await previewable(viewers, name))) {
    const outcome = await windowsPreview?.show(path, name, owner, since);
    if (outcome === 'shown' || outcome === 'cancelled') return;
  }
  if (since !== undefined && windowsPreview?.cancelled(since)) return;
  if (await viewers.openPath(path)) throw new Error(t('errors.not-opened'));
}

/** Answers whether the system offered it. */
export async function sharePath(viewers: SystemViewers, path: string, at?: Anchor): Promise<boolean> {
  if (viewers.platform !== 'win32') {
    viewers.shareFile(path, at);
    return true;
  }
  const window = viewers.window();
  return (window && (await viewers.windowsPreview?.share(path, windowHandle(window)))) ?? false;
}

/** The number by which another program can put its own window over this one. */
function windowHandle(window: OwningWindow): string {
  const handle = window.getNativeWindowHandle();
  return String(handle.length >= 8 ? handle.readBigUInt64LE() : handle.readUInt32LE());
}
