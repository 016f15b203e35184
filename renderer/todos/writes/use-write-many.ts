import { useCallback } from 'react';
import { type BatchKind, batchFailure, runBatch } from './batch.ts';
import type { NoticeBoard } from './use-list-notice.ts';

/** Answers how many failed. */
export type WriteMany = (
  kind: BatchKind,
  ids: readonly string[],
  write: (id: string) => Promise<unknown>,
) => Promise<number>;

/** Writes many to-dos, and says at the end how many could not be written. */
export function useWriteMany({ say }: Pick<NoticeBoard, 'say'>): WriteMany {
  return useCallback(
    async (kind, ids, write) => {
      say();
      const { failed, error } = await runBatch(ids, write);
      const text = batchFailure(kind, failed, ids.length, error);
      if (text) say({ text, isError: true });
      return failed;
    },
    [say],
  );
}
