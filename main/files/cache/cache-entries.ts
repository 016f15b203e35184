/** What a cache holds, of every account, as the disk tells it. */
import { readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';

export interface CacheEntry {
  directory: string;
  usedAt: number;
  bytes: number;
}

/** The least recently used first. */
export async function listEntries(root: string): Promise<CacheEntry[]> {
  const directories = (await Promise.all((await pathsIn(root)).map(pathsIn))).flat();
  const entries: CacheEntry[] = [];
  // One at a time: a large cache must not take the disk's few threads from the file that is being shown.
  for (const directory of directories) {
    const { mtimeMs } = await stat(directory);
    let bytes = 0;
    for (const name of await namesIn(directory)) {
      if (!name.startsWith('.')) bytes += (await stat(join(directory, name))).size;
    }
    entries.push({ directory, usedAt: mtimeMs, bytes });
  }
  return entries.sort((one, other) => one.usedAt - other.usedAt);
}

function namesIn(folder: string): Promise<string[]> {
  return readdir(folder).catch(() => []);
}

async function pathsIn(folder: string): Promise<string[]> {
  return (await namesIn(folder)).map((name) => join(folder, name));
}
