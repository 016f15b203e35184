/**
 * Notices wait here for a moment, so that a burst of them costs each refresh once. A notice is acknowledged only when
 * all that it asked for has succeeded: one that is given up here, the back end sends again.
 */
import { describeError } from '../../account/back-end/quarro-api-error.ts';
import type { Schedule, Scheduled } from '../../base/schedule.ts';

const DEBOUNCE_MS = 300;
const RETRY_BASE_MS = 1000;
const MAX_RETRIES = 6;

/** Pieces with the same key do the same, and share one refresh within a run. */
export type Piece = [key: string, refresh: () => Promise<unknown>];

export interface Notice {
  pieces: Piece[];
  ack: () => void;
}

interface WaitingNotice extends Notice {
  failures: number;
}

export function createLane(schedule: Schedule) {
  let batch: WaitingNotice[] = [];
  let timer: Scheduled | undefined;
  let isRunning = false;
  let epoch = 0;
  /**
   * Failing runs in a row. They set the pace, and begin anew after the slowest, since notices that would succeed wait
   * as well. Whether a notice is given up is a matter of its own count.
   */
  let failingRuns = 0;

  function runAfter(delay: number): void {
    if (!timer && !isRunning) timer = schedule(() => void run(), delay);
  }

  async function run(): Promise<void> {
    const begun = epoch;
    const notices = batch;
    batch = [];
    timer = undefined;
    isRunning = true;
    const started = new Map<string, Promise<unknown>>();
    const outcomes = await Promise.all(notices.map((notice) => succeeds(notice, started)));
    isRunning = false;
    if (begun === epoch) settle(notices, outcomes);
    if (batch.length > 0) runAfter(failingRuns > 0 ? RETRY_BASE_MS * 2 ** (failingRuns - 1) : DEBOUNCE_MS);
  }

  function settle(notices: readonly WaitingNotice[], outcomes: readonly boolean[]): void {
    const again: WaitingNotice[] = [];
    for (const [place, notice] of notices.entries()) {
      if (outcomes[place]) notice.ack();
      else if (notice.failures < MAX_RETRIES) again.push({ ...notice, failures: notice.failures + 1 });
    }
    failingRuns = again.length > 0 && failingRuns < MAX_RETRIES ? failingRuns + 1 : 0;
    batch = [...again, ...batch];
  }

  return {
    push(notice: Notice): void {
      batch.push({ ...notice, failures: 0 });
      runAfter(DEBOUNCE_MS);
    },
    /** A run that is under way ends unheard. */
    close(): void {
      epoch += 1;
      timer?.cancel();
      timer = undefined;
      batch = [];
      failingRuns = 0;
    },
  };
}

async function succeeds({ pieces }: Notice, started: Map<string, Promise<unknown>>): Promise<boolean> {
  const results = await Promise.allSettled(
    pieces.map(async ([key, refresh]) => {
      if (!started.has(key)) started.set(key, refresh());
      await started.get(key);
    }),
  );
  const failed = results.find((result) => result.status === 'rejected');
  if (failed) console.error('[live-sync] refresh failed:', describeError(failed.reason));
  return !failed;
}
