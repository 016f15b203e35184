/**
 * Requests to the preview program and their replies. It runs other makers' previewers, any of which may hang: so
 * every request has a limit, a program that stays silent is killed, and the next request starts another.
 */
import type { Schedule, Scheduled } from '../../base/schedule.ts';
import { jsonOf } from '../../base/values/json.ts';
import { messageOf } from '../../base/values/message-of.ts';
import { recordOf, type StoredRecord } from '../../base/values/stored-values.ts';
import type { PreviewProgram } from './preview-program.ts';

export type PreviewCommand =
  | { type: 'canPreview'; extension: string }
  | { type: 'show'; path: string; title: string; owner: string }
  | { type: 'share'; path: string; owner: string };

export interface Patience {
  limitMs: number;
  /** The limit for as long as the program hasn't said that it is ready; the other begins anew then. */
  startLimitMs?: number;
  silenceKills: boolean;
}

export interface PreviewLineDeps {
  spawn: () => PreviewProgram;
  schedule: Schedule;
  log: (line: string) => void;
}

interface Pending {
  settle: (reply?: StoredRecord) => void;
  started: () => void;
}

export function createPreviewLine({ spawn, schedule, log }: PreviewLineDeps, onClosed: () => void) {
  const pending = new Map<string, Pending>();
  let waitingForClosed: (() => void)[] = [];
  let helper: PreviewProgram | undefined;
  let isReady = false;
  let lastRequest = 0;

  /** Nothing when no reply came. */
  function ask(command: PreviewCommand, { limitMs, startLimitMs, silenceKills }: Patience) {
    lastRequest += 1;
    const requestId = String(lastRequest);
    const asked = helper ?? start();
    if (!asked) return Promise.resolve(undefined);
    return new Promise<StoredRecord | undefined>((resolve) => {
      const expire = () => (silenceKills ? abandon(asked) : settle());
      const waitsForStart = startLimitMs !== undefined && !isReady;
      let timer: Scheduled = schedule(expire, waitsForStart ? startLimitMs : limitMs);
      function settle(reply?: StoredRecord): void {
        timer.cancel();
        pending.delete(requestId);
        resolve(reply);
      }
      function started(): void {
        if (!waitsForStart) return;
        timer.cancel();
        timer = schedule(expire, limitMs);
      }
      pending.set(requestId, { settle, started });
      asked.write(JSON.stringify({ ...command, requestId }));
    });
  }

  /** Ends when the preview has closed, or its program has been killed for not closing it. */
  async function close(limitMs: number): Promise<void> {
    const asked = helper;
    if (!asked) return;
    const timer = schedule(() => abandon(asked), limitMs);
    await new Promise<void>((resolve) => {
      waitingForClosed.push(resolve);
      asked.write(JSON.stringify({ type: 'close' }));
    });
    timer.cancel();
  }

  function start(): PreviewProgram | undefined {
    try {
      const started = spawn();
      helper = started;
      started.onLine((line) => {
        if (helper === started) hear(line);
      });
      started.onEnd(() => abandon(started));
    } catch (failure) {
      // Windows refuses a damaged or blocked program at once, not through an event.
      log(`[preview] ${messageOf(failure)}`);
    }
    return helper;
  }

  function hear(line: string): void {
    const value = jsonOf(line);
    const message = recordOf(value);
    if (value === undefined) log('[preview] the helper wrote a line that is not JSON');
    else if (message.type === 'error') log(`[preview] ${message.message}`);
    else if (message.type === 'ready') becomeReady();
    else if (message.type === 'closed') closed();
    else if (typeof message.requestId === 'string') pending.get(message.requestId)?.settle(message);
  }

  function becomeReady(): void {
    if (isReady) return;
    isReady = true;
    for (const { started } of pending.values()) started();
  }

  function abandon(program: PreviewProgram): void {
    if (helper !== program) return;
    helper = undefined;
    isReady = false;
    program.kill();
    for (const { settle } of pending.values()) settle();
    closed();
  }

  function closed(): void {
    onClosed();
    for (const resolve of waitingForClosed) resolve();
    waitingForClosed = [];
  }

  return { ask, close };
}
