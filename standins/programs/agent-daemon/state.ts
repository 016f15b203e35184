/** The daemon's state folder. It has no default: a stand-in must never meet the state of a real daemon. */
import { createHash } from 'node:crypto';
import { mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { listOf, recordOf, textOf } from '../../../main/base/values/stored-values.ts';

/**
 * Keeps small JSON files in one state folder, whose path comes from the environment and is checked
 * before the folder is made or used. A failed read gives undefined, so callers bring their own
 * fallback. The held check and the list of workspaces both build on such reads.
 */
export const STATE = process.env.NORIVA_DESKTOP_HOME ?? '';
if (!STATE) throw new Error('NORIVA_DESKTOP_HOME names no state folder.');
mkdirSync(STATE, { recursive: true, mode: 0o700 });

export const sha256 = (text: string) => createHash('sha256').update(text).digest('hex');

export function read<Kept = unknown>(name: string): Kept | undefined {
  try {
    return JSON.parse(readFileSync(join(STATE, name), 'utf8'));
  } catch {
    return undefined;
  }
}

export function write(name: string, value: unknown): void {
  // The temporary file lies in the same folder, so the rename swaps in finished JSON at once and a
  // reader meets no half-written file.
  const beside = join(STATE, `.${name}.${process.pid}`);
  writeFileSync(beside, JSON.stringify(value), { mode: 0o600 });
  renameSync(beside, join(STATE, name));
}

export function remove(name: string): void {
  rmSync(join(STATE, name), { force: true });
}

/** Whether another long run holds this computer. */
export function isHeld(): boolean {
  const holder = read<number>('holder.json');
  try {
    // Signal 0 stops nothing: it just tests whether that process exists, and throws when it does
    // not.
    return holder !== undefined && process.kill(holder, 0);
  } catch {
    return false;
  }
}

export function workspaces() {
  return listOf(read('workspaces.json')).flatMap((entry) => {
    const { path, label, default: isDefault } = recordOf(entry);
    if (typeof path !== 'string') return [];
    const id = `folder-${sha256(path).slice(0, 12)}`;
    return { id, path, label: textOf(label) ?? basename(path), default: isDefault === true };
  });
}
