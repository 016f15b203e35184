/** Reads a thread's history from its computer, and says whether it could be read. */
import { oneOf } from '../../../main/base/values/stored-values.ts';

const STATUSES = ['read', 'offline', 'no_history', 'unavailable', 'unknown'] as const;
export type HistoryStatus = (typeof STATUSES)[number];

/** A computer that has only just been asked is often "unknown" for a moment, which is no news for the user. */
const UNKNOWN_GRACE_MS = 5000;

export function createHistoryReader(
  refresh: () => Promise<string>,
  show: (status: HistoryStatus | undefined) => void,
) {
  let newest = 0;
  let hasGrace = true;
  let held: ReturnType<typeof setTimeout> | undefined;

  function release() {
    clearTimeout(held);
    held = undefined;
  }

  async function read() {
    const number = ++newest;
    const status = oneOf(STATUSES, await refresh().catch(() => undefined)) ?? 'unavailable';
    if (number !== newest) return;
    release();
    if (status === 'unknown' && hasGrace) {
      hasGrace = false;
      held = setTimeout(() => show(status), UNKNOWN_GRACE_MS);
    } else {
      show(status);
    }
  }

  return {
    read,
    retry() {
      release();
      hasGrace = true;
      show(undefined);
      return read();
    },
    close() {
      release();
      newest++;
    },
  };
}
