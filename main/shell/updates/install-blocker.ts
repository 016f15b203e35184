/**
 * Why a copy of the application can't replace itself, if so. Only one that its installer placed, in a folder that
 * the person may write to, ever looks for updates.
 */
import { accessSync, constants } from 'node:fs';
import { posix, win32 } from 'node:path';
import { bundleOf, runsFromTemporaryLocation } from '../life/app-bundle.ts';

/** Each names its text in the catalogs. */
export type InstallBlocker =
  'dev' | 'windows-staging' | 'windows-installer' | 'windows-folder' | 'move' | 'folder';

export interface Installation {
  platform: string;
  isPackaged: boolean;
  appName: string;
  /** The path of the running program. */
  executable: string;
  /** Windows: where the installer has put the application. */
  installedFolder: () => string | undefined;
}

export function installBlocker(installation: Installation): InstallBlocker | undefined {
  if (!installation.isPackaged) return 'dev';
  if (installation.platform === 'win32') return windowsInstallBlocker(installation);
  if (runsFromTemporaryLocation(installation.executable)) return 'move';
  return isWritable(posix.dirname(bundleOf(installation.executable))) ? undefined : 'folder';
}

export function windowsInstallBlocker({
  appName,
  executable,
  installedFolder,
}: Installation): InstallBlocker | undefined {
  if (appName === 'Noriva Staging') return 'windows-staging';
  const folder = win32.dirname(executable);
  const registered = installedFolder();
  if (!registered || !sameFolder(registered, folder)) return 'windows-installer';
  return isWritable(folder) ? undefined : 'windows-folder';
}

export function sameFolder(one: string, other: string): boolean {
  const [first, second] = [one, other].map((folder) =>
    win32
      .resolve(folder)
      .replace(/[\\/]+$/, '')
      .toLowerCase(),
  );
  return first === second;
}

function isWritable(folder: string): boolean {
  try {
    accessSync(folder, constants.W_OK);
    return true;
  } catch {
    return false;
  }
}
