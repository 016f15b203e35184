/** Before a meeting ends, the page is asked for the words that were typed in its last moment. */
import { type Deferred, deferred } from '../../base/deferred.ts';
import type { Schedule } from '../../base/schedule.ts';

const FLUSH_TIMEOUT_MS = 2_000;

export function createNotesFlush(schedule: Schedule) {
  let lastId = 0;
  let pending: Deferred<void> | undefined;

  const fail = (message: string) => pending?.reject(new Error(message));

  return {
    async request(askPage: (id: number) => void): Promise<void> {
      if (pending) throw new Error('A panel notes flush is already pending');
      pending = deferred();
      const timer = schedule(() => fail('The meeting panel did not acknowledge its notes'), FLUSH_TIMEOUT_MS);
      try {
        askPage(++lastId);
        // Settled by the page's answer, by the timeout after two seconds or by the window's
        // closing; the last two reject. Whichever comes first, the next request is then free to
        // start.
        await pending.promise;
      } finally {
        timer.cancel();
        pending = undefined;
      }
    },

    acknowledge(id: unknown): void {
      // Only the newest request counts: if number 1 timed out, its late answer doesn't settle
      // number 2.
      if (id === lastId) pending?.resolve();
    },

    windowClosed: () => fail('The meeting panel closed before its notes were sent'),
  };
}
