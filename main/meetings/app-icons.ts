/** The icons of the applications that the user listed for meeting notes. The system draws each version's once. */
import { createHash } from 'node:crypto';
import { mkdir, readdir, readFile, realpath, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceFile } from '../base/replace-file.ts';

export const APP_ICON_SIZE = { width: 64, height: 64 };
const MOST_ICONS = 200;

export interface AppIconsDeps {
  dir: string;
  /** The application's icon as a PNG. */
  render: (path: string) => Promise<Buffer | null>;
}

export type AppIcons = ReturnType<typeof createAppIcons>;

export function createAppIcons({ dir, render }: AppIconsDeps) {
  /** By file name and not by path, so that an application that is updated meanwhile gets its new icon. */
  const reads = new Map<string, Promise<string | null>>();

  async function read(name: string, application: string): Promise<string | null> {
    const png = await readFile(join(dir, name)).catch(() => draw(name, application));
    if (!png) reads.delete(name);
    return png && `data:image/png;base64,${png.toString('base64')}`;
  }

  async function draw(name: string, application: string): Promise<Buffer | null> {
    const png = await render(application).catch(() => null);
    if (png) await keep(join(dir, name), png).catch(() => undefined);
    return png;
  }

  /** Half a file would be this version's icon for ever. */
  async function keep(file: string, png: Buffer): Promise<void> {
    await mkdir(dir, { recursive: true });
    const kept = await readdir(dir);
    // By then most are of versions that are gone, and the others are soon drawn again.
    if (kept.length >= MOST_ICONS)
      await Promise.all(kept.map((name) => rm(join(dir, name), { force: true })));
    await replaceFile(file, png);
  }

  return {
    /** A data address; none for an application that is gone or has no icon. */
    async icon(path: string): Promise<string | null> {
      const application = await realpath(path).catch(() => undefined);
      if (!application) return null;
      const name = await fileNameOf(application);
      const icon = reads.get(name) ?? read(name, application);
      reads.set(name, icon);
      return icon;
    },
  };
}

async function fileNameOf(application: string): Promise<string> {
  const version = await stat(join(application, 'Contents', 'Info.plist')).then(
    ({ mtimeMs }) => mtimeMs,
    () => 0,
  );
  return `${createHash('sha256').update(`${application}\n${version}`).digest('hex').slice(0, 32)}.png`;
}
