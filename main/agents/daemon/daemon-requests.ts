/** The requests that wait for the daemon's answer. Each ends with that, with its deadline, or with its daemon. */
import type { Schedule } from '../../base/schedule.ts';
import { CoreUnavailableError } from './core-errors.ts';
import type { CoreAnswer, CoreRequest } from './daemon-protocol.ts';
import type { Run } from './long-run.ts';

const CORE_REQUEST_TIMEOUT_MS = 20_000;

export function createDaemonRequests(schedule: Schedule) {
  const pending = new Map<string, { run: Run; end: (answer: CoreAnswer | undefined) => void }>();
  let lastId = 0;

  return {
    ask(run: Run, request: CoreRequest): Promise<CoreAnswer> {
      lastId += 1;
      const id = String(lastId);
      return new Promise((resolve, reject) => {
        const deadline = schedule(() => end({ ok: false, code: 'timeout' }), CORE_REQUEST_TIMEOUT_MS);
        function end(answer: CoreAnswer | undefined): void {
          deadline.cancel();
          pending.delete(id);
          if (answer) resolve(answer);
          else reject(new CoreUnavailableError());
        }
        pending.set(id, { run, end });
        run.child.postMessage({ type: 'request', id, request });
      });
    },

    answered: (id: string, answer: CoreAnswer | undefined) => pending.get(id)?.end(answer),

    /** Nobody will answer what this run was asked. */
    abandon(gone: Run): void {
      for (const { run, end } of pending.values()) if (run === gone) end(undefined);
    },
  };
}
