import { mkdirSync, readdirSync, realpathSync, truncateSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { scratchFolder } from '../base/fixtures/scratch-folder.fixture.ts';

/** A folder that goes with the test. A number stands for a file of so many bytes, which takes no room. */
export function folderWith(files: Record<string, string | Uint8Array | number> = {}): string {
  const folder = realpathSync(scratchFolder());
  for (const [name, content] of Object.entries(files)) {
    const path = join(folder, name);
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, typeof content === 'number' ? '' : content);
    if (typeof content === 'number') truncateSync(path, content);
  }
  return folder;
}

/** The names of all files below a folder. */
export function filesIn(folder: string): string[] {
  const entries = readdirSync(folder, { recursive: true, withFileTypes: true });
  return entries.flatMap((entry) => (entry.isFile() ? entry.name : [])).sort();
}
