/**
 * One edit of a state file at a time. Within this process the edits of a file queue up; between processes the lock
 * is a directory beside the file, which the daemon and its command line take as well.
 */
import { mkdir, rm, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Now } from '../../base/schedule.ts';

/** A holder never refreshes its lock: one that is older has lost its holder. */
const STALE_MS = 10_000;
const RETRY_MS = 15;
/** What Windows says of a directory that is being removed. */
const BEING_REMOVED: readonly unknown[] = ['EPERM', 'EACCES'];

export interface LockSystem {
  platform: NodeJS.Platform;
  now: Now;
  wait: (milliseconds: number) => Promise<void>;
}

const THIS_SYSTEM: LockSystem = { platform: process.platform, now: Date.now, wait: sleep };

const queues = new Map<string, Promise<unknown>>();

export function withFileLock<Result>(
  path: string,
  work: () => Promise<Result>,
  system = THIS_SYSTEM,
): Promise<Result> {
  const turn = Promise.resolve(queues.get(path)).then(() => holding(`${path}.lock`, work, system));
  const settled: Promise<unknown> = turn
    .catch(() => undefined)
    .then(() => queues.get(path) === settled && queues.delete(path));
  queues.set(path, settled);
  return turn;
}

async function holding<Result>(lock: string, work: () => Promise<Result>, system: LockSystem) {
  await mkdir(dirname(lock), { recursive: true, mode: 0o700 });
  await take(lock, system);
  try {
    return await work();
  } finally {
    await removed(lock);
  }
}

async function take(lock: string, { platform, now, wait }: LockSystem): Promise<void> {
  for (let waited = 0; ; waited += RETRY_MS) {
    try {
      return await mkdir(lock);
    } catch (failure) {
      const code = failure instanceof Error && 'code' in failure ? failure.code : undefined;
      const isLeaving = platform === 'win32' && BEING_REMOVED.includes(code) && waited < STALE_MS;
      if (!isLeaving && code !== 'EEXIST') throw failure;
      const age = await stat(lock).then(
        // The clock may have been set back since.
        ({ mtimeMs }) => Math.abs(now() - mtimeMs),
        () => 0,
      );
      const isFree = !isLeaving && age > STALE_MS && (await removed(lock));
      if (!isFree) await wait(RETRY_MS);
    }
  }
}

function removed(lock: string): Promise<boolean> {
  return rm(lock, { recursive: true, force: true }).then(
    () => true,
    () => false,
  );
}
