/** What lies in a folder; nothing in one that is missing or can't be read. */
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';

export function namesIn(folder: string): Promise<string[]> {
  return readdir(folder).catch(() => []);
}

export async function pathsIn(folder: string): Promise<string[]> {
  return (await namesIn(folder)).map((name) => join(folder, name));
}
