/**
 * A folder belongs to one running process at a time. Its name stands in the folder as a link that leads nowhere
 * and ends in the process's number, as Chromium and Electron leave it: other programs look for it there.
 */
import { mkdirSync, readlinkSync, symlinkSync, unlinkSync } from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';

const LOCK = 'SingletonLock';

/** Answers whether the folder is this process's now. */
export function claim(folder: string): boolean {
  mkdirSync(folder, { recursive: true });
  const lock = join(folder, LOCK);
  const owner = ownerOf(lock);
  if (isRunning(owner)) return false;
  try {
    // Some versions of Node take a link that leads nowhere for no file at all, unless it is unlinked by name.
    if (owner !== undefined) unlinkSync(lock);
    symlinkSync(`${hostname()}-${process.pid}`, lock, 'junction');
    return true;
  } catch {
    return false;
  }
}

const LOOK_AGAIN_MS = 20;
const PATIENCE_MS = 5_000;

/** For a folder whose owner is on its way out, as a browser is whose application crashed. */
export function waitUntilFree(folder: string): void {
  const still = new Int32Array(new SharedArrayBuffer(4));
  for (
    let waited = 0;
    waited < PATIENCE_MS && isRunning(ownerOf(join(folder, LOCK)));
    waited += LOOK_AGAIN_MS
  ) {
    Atomics.wait(still, 0, 0, LOOK_AGAIN_MS);
  }
}

function ownerOf(lock: string): number | undefined {
  try {
    return Number(/-(\d+)$/.exec(readlinkSync(lock))?.[1]);
  } catch {
    return undefined;
  }
}

function isRunning(owner: number | undefined): boolean {
  if (!owner || owner === process.pid) return false;
  try {
    return process.kill(owner, 0);
  } catch (failure) {
    return failure instanceof Error && 'code' in failure && failure.code === 'EPERM';
  }
}
