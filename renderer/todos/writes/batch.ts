/** One change to many to-dos. */
import { failureText } from '../../kit/data/failure-text.ts';
import { t } from '../../kit/translator.ts';

export interface BatchResult {
  done: number;
  failed: number;
  /** Of the first failure that says something to people. */
  error?: string;
}

const AT_ONCE = 4;

/**
 * Does something with each id once, a few at a time. A failure stops none of the others, and nothing that was done is
 * taken back.
 */
export async function runBatch(
  ids: readonly string[],
  work: (id: string) => Promise<unknown>,
  atOnce = AT_ONCE,
): Promise<BatchResult> {
  const result: BatchResult = { done: 0, failed: 0 };
  const waiting = ids.values();
  async function worker() {
    for (const id of waiting) {
      try {
        await work(id);
        result.done++;
      } catch (error) {
        result.failed++;
        result.error ??= failureText(error, '') || undefined;
      }
    }
  }
  await Promise.all(Array.from({ length: Math.min(atOnce, ids.length) }, worker));
  return result;
}

export type BatchKind = 'update' | 'delete';

/** Where nothing was changed, the reason says more than that. */
export function batchFailure(
  kind: BatchKind,
  failed: number,
  count: number,
  reason?: string,
): string | undefined {
  if (failed === 0) return undefined;
  return failed === count
    ? (reason ?? t(`todos.failed-${kind}`, { count }))
    : t('todos.partly-failed', { failed, count });
}
