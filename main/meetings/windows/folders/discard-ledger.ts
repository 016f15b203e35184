/**
 * The meetings that the person discarded and the host has not yet acknowledged, one id a line. A discard is a promise
 * that the recording goes nowhere, so it is on the disk before anything acts on it.
 */
import { mkdir, open, readFile, truncate } from 'node:fs/promises';
import { dirname } from 'node:path';
import { isMissingFile } from '../../../base/record-file.ts';
import { patiently, removeFile, replaceFile } from '../../../base/replace-file.ts';

export async function discards(ledger: string): Promise<Set<string>> {
  try {
    return new Set((await patiently(() => readFile(ledger, 'utf8'))).split('\n').filter(Boolean));
  } catch (failure) {
    if (isMissingFile(failure)) return new Set();
    throw failure;
  }
}

export async function recordDiscard(ledger: string, meetingId: string): Promise<void> {
  await mkdir(dirname(ledger), { recursive: true });
  const file = await patiently(() => open(ledger, 'a+'));
  try {
    const before = await file.readFile();
    // A line that a power cut left unfinished would swallow this id.
    const lineEnd = before.length === 0 || before.toString().endsWith('\n') ? '' : '\n';
    try {
      await file.appendFile(`${lineEnd}${meetingId}\n`);
      await file.sync();
    } catch (failure) {
      // By its name: Windows doesn't let a handle that appends cut its file.
      await truncate(ledger, before.length).catch(() => undefined);
      throw failure;
    }
  } finally {
    await file.close();
  }
}

/** Takes an id off the ledger. Never fails: one that stays is reported as discarded once more. */
export async function forgetDiscard(ledger: string, meetingId: string): Promise<void> {
  await discards(ledger)
    .then((ids) =>
      replaceDiscards(
        ledger,
        [...ids].filter((id) => id !== meetingId),
      ),
    )
    .catch(() => undefined);
}

function replaceDiscards(ledger: string, ids: string[]): Promise<void> {
  return ids.length === 0 ? removeFile(ledger) : replaceFile(ledger, `${ids.join('\n')}\n`);
}
