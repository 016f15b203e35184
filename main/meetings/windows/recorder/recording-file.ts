import { open } from 'node:fs/promises';
import { oneAtATime } from '../../../base/one-at-a-time.ts';

export interface RecordingFile {
  append: (bytes: Uint8Array) => void;
  /** After the last write. Answers whether everything was written; never fails. */
  close: () => Promise<boolean>;
}

/** Nothing is written after a write that failed: a recording can be read up to its end, but not across a hole. */
export async function openRecordingFile(
  path: string,
  writeFailed: (failure: unknown) => void,
): Promise<RecordingFile> {
  const file = await open(path, 'a');
  const inTurn = oneAtATime();
  let isWhole = true;
  let closed: Promise<boolean> | undefined;

  async function write(bytes: Uint8Array): Promise<void> {
    try {
      if (isWhole) await file.appendFile(bytes);
    } catch (failure) {
      isWhole = false;
      writeFailed(failure);
    }
  }

  return {
    append(bytes) {
      if (!closed) void inTurn(() => write(bytes));
    },
    close() {
      closed ??= inTurn(async () => {
        await file.close().catch(() => undefined);
        return isWhole;
      });
      return closed;
    },
  };
}
