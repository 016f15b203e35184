/** The one way from a path that an agent, a page or a document names to a file in a shared folder. */
import { realpath, stat } from 'node:fs/promises';
import { isAbsolute, join, relative, sep } from 'node:path';

export interface RealFile {
  /** With every link followed. */
  real: string;
  size: number;
  modifiedMs: number;
}

/**
 * The true path of a file; nothing for what is no regular file inside the folder, by its words or by a link on its
 * way.
 */
export async function realFile(root: string, path: string): Promise<RealFile | undefined> {
  const inside = relativeTo(root, path);
  if (inside === undefined) return undefined;
  try {
    const folder = await realpath(root);
    const real = await realpath(join(folder, inside));
    const way = relative(folder, real);
    if (isAbsolute(way) || way === '..' || way.startsWith(`..${sep}`)) return undefined;
    const file = await stat(real);
    return way && file.isFile() ? { real, size: file.size, modifiedMs: file.mtimeMs } : undefined;
  } catch {
    return undefined;
  }
}

function relativeTo(root: string, path: string): string | undefined {
  const inside = isAbsolute(path) ? relative(root, path) : path.replace(/^\.[/\\]/, '');
  const segments = inside.split(/[/\\]/);
  const leadsOut = inside.startsWith('..') || isAbsolute(inside) || segments.includes('..');
  return inside === '' || leadsOut ? undefined : segments.join('/');
}
