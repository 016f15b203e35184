/** Before an account leaves, or Windows ends the application, every page hands over what is typed in it. */
import { type Schedule, waitAtMost } from '../../base/schedule.ts';
import type { SendPageEvent } from './main-window.ts';

/** A page that hangs holds nobody up. */
const ANSWER_TIMEOUT_MS = 1000;

export interface HandOverDeps {
  windows: { all: () => readonly { contentsId: number }[]; send: SendPageEvent };
  schedule: Schedule;
}

export function createHandOver({ windows, schedule }: HandOverDeps) {
  const awaited = new Map<number, () => void>();
  return {
    ask(): Promise<unknown> {
      const answers = windows
        .all()
        .map(({ contentsId }) => new Promise<void>((answered) => awaited.set(contentsId, answered)));
      windows.send('handOver');
      return waitAtMost(schedule, ANSWER_TIMEOUT_MS, Promise.all(answers));
    },
    handedOver: (contentsId: number) => awaited.get(contentsId)?.(),
  };
}
