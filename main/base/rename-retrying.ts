/**
 * Moving a finished file over its predecessor. On Windows that fails for a moment whenever a virus scanner or an
 * indexer holds either of them, so the move is tried for about a second before it counts as failed.
 */
import { open, rename, rm } from 'node:fs/promises';
import { setTimeout as sleep } from 'node:timers/promises';

const RENAME_ATTEMPTS = 10;
const RENAME_RETRY_MS = 100;
const BUSY: readonly unknown[] = ['EPERM', 'EBUSY', 'EACCES'];

export type Move = (from: string, to: string) => Promise<void>;

export async function renameRetrying(
  from: string,
  to: string,
  move: Move = rename,
  wait: (milliseconds: number) => Promise<void> = sleep,
): Promise<void> {
  for (let attempt = 1; ; attempt += 1) {
    try {
      return await move(from, to);
    } catch (failure) {
      const isBusy = failure instanceof Error && 'code' in failure && BUSY.includes(failure.code);
      if (!isBusy || attempt >= RENAME_ATTEMPTS) throw failure;
      await wait(RENAME_RETRY_MS);
    }
  }
}

/** A reader finds the old content or the new, whenever the power goes: it is flushed beside the file, then moved. */
export async function replaceFile(path: string, content: string | Uint8Array): Promise<void> {
  const partial = `${path}.partial`;
  const file = await open(partial, 'w');
  try {
    await file
      .writeFile(content)
      .then(() => file.sync())
      .finally(() => file.close());
    await renameRetrying(partial, path);
  } catch (failure) {
    await rm(partial).catch(() => undefined);
    throw failure;
  }
}
