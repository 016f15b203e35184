import type { Now, Schedule } from '../../base/schedule.ts';
import type { HelperMessage } from '../helper/helper-protocol.ts';

/** What every part of the Windows helper works with. */
export interface HelperContext {
  /** To the host. */
  emit: (message: HelperMessage) => void;
  /** Meeting work runs one job at a time. A job's failure is logged and told to the host: the answer never fails. */
  enqueue: (job: () => unknown) => Promise<void>;
  /** Shows the panel how things stand now. */
  redraw: () => void;
  log: (line: string) => void;
  /** Logs a failure, after the words that say what it kept from happening. */
  complain: (failure: unknown, what?: string) => void;
  /** Tells the person of a full disk, and answers whether that is what failed. */
  tellIfFull: (failure: unknown) => boolean;
  now: Now;
  /** For whatever takes or lasts a time. */
  elapsed: Now;
  schedule: Schedule;
}
