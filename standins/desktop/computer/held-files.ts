/**
 * A virus scanner that looks at files: each can be moved or removed only once it has been held for a moment since
 * somebody first tried.
 */
import fs from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { system } from './system.ts';

const triedAt = new Map<string, number>();

function hold(path: string): void {
  if (!system.filesHeldMs || !fs.existsSync(path)) return;
  const since = triedAt.get(path) ?? performance.now();
  triedAt.set(path, since);
  if (performance.now() - since < system.filesHeldMs) {
    throw Object.assign(new Error(`EBUSY: resource busy or locked, '${path}'`), { code: 'EBUSY' });
  }
  triedAt.delete(path);
}

const { rename, rm } = fs.promises;
const { renameSync, rmSync } = fs;

Object.assign(fs.promises, {
  async rename(...[from, to]: Parameters<typeof rename>) {
    hold(String(from));
    await rename(from, to);
  },
  async rm(...[path, options]: Parameters<typeof rm>) {
    hold(String(path));
    await rm(path, options);
  },
});
Object.assign(fs, {
  renameSync(...[from, to]: Parameters<typeof renameSync>) {
    hold(String(from));
    renameSync(from, to);
  },
  rmSync(...[path, options]: Parameters<typeof rmSync>) {
    hold(String(path));
    rmSync(path, options);
  },
});
syncBuiltinESMExports();
