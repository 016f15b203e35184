/**
 * Shares the recap picture of the activity page, through a menu at its button. A Mac's own share menu takes a file, and
 * may still read it long after the menu has closed: such files are removed when the next picture is shared.
 */
import { mkdir, readdir, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { MenuItemConstructorOptions } from 'electron';
import { t } from '../../../catalogs/app-language.ts';
import type { Now } from '../../base/schedule.ts';
import type { Anchor } from '../windows/window-records.ts';

export interface RecapShareDeps {
  platform: string;
  /** For the files to share. */
  folder: string;
  now: Now;
  copyImage: (png: Uint8Array) => Promise<void>;
  chooseSavePath: (windowId: number, name: string) => Promise<string | undefined>;
  /** Settles when the menu has closed. */
  popup: (windowId: number, menu: MenuItemConstructorOptions[], at?: Anchor) => Promise<void>;
}

type Shared = 'copied' | 'saved' | undefined;

export function createRecapShare(deps: RecapShareDeps) {
  const { folder, now, copyImage, chooseSavePath, popup } = deps;
  const isMac = deps.platform === 'darwin';
  const inUse = new Set<string>();
  let shares = 0;

  async function sweep(): Promise<void> {
    const left = await readdir(folder).catch(() => []);
    await Promise.all(left.filter((name) => !inUse.has(name)).map(remove));
  }

  async function remove(name: string): Promise<void> {
    await rm(join(folder, name), { recursive: true, force: true }).catch(() => undefined);
  }

  /** The name of the file is what the person sees in the application that takes it. */
  async function writeToShare(subfolder: string, name: string, png: Uint8Array): Promise<string> {
    const path = join(folder, subfolder, name);
    await mkdir(dirname(path), { recursive: true });
    await writeFile(path, png);
    return path;
  }

  async function copy(png: Uint8Array): Promise<Shared> {
    await copyImage(png);
    return 'copied';
  }

  async function save(windowId: number, png: Uint8Array, name: string): Promise<Shared> {
    const path = await chooseSavePath(windowId, name);
    if (!path) return undefined;
    await writeFile(path, png);
    return 'saved';
  }

  return {
    /** Answers nothing when nothing was chosen, and when the system shares: it doesn't tell. */
    async share(windowId: number, png: Uint8Array, name: string, at?: Anchor): Promise<Shared> {
      let chosen: (() => Promise<Shared>) | undefined;
      const choose = (work: () => Promise<Shared>) => () => {
        chosen = work;
      };
      const menu: MenuItemConstructorOptions[] = [
        {
          label: t('activity.share.copy-image'),
          accelerator: 'CommandOrControl+C',
          registerAccelerator: false,
          click: choose(() => copy(png)),
        },
        { label: t('activity.share.save-image'), click: choose(() => save(windowId, png, name)) },
      ];

      await sweep();
      shares += 1;
      const subfolder = `${now()}-${shares}`;
      inUse.add(subfolder);
      try {
        if (isMac) {
          const filePaths = [await writeToShare(subfolder, name, png)];
          menu.push({ type: 'separator' }, { role: 'shareMenu', sharingItem: { filePaths } });
        }
        await popup(windowId, menu, at);
        return await chosen?.();
      } finally {
        inUse.delete(subfolder);
        if (!isMac || chosen) await remove(subfolder);
      }
    },
  };
}
