/** The daemon's short runs: each is told what to do by its arguments, and answers with lines and an exit code. */
import { t } from '../../../catalogs/app-language.ts';
import type { Schedule } from '../../base/schedule.ts';
import { jsonOf } from '../../base/values/json.ts';
import type { DaemonProcess, LaunchDaemon } from './daemon-protocol.ts';

/** For runs that wait for no person. One that hangs would keep the long run stopped, or every later look from being made. */
export const ONE_SHOT_TIMEOUT_MS = 60_000;

export interface OneShotResult {
  /** None when it was ended from outside. */
  code: number | undefined;
  reason?: string;
  /** Provider records, as the daemon wrote them. */
  signedIn?: unknown;
  seen?: unknown;
}

export interface OneShot {
  result: Promise<OneShotResult>;
  /** Ends it at once, whether or not its process takes notice. */
  kill: () => void;
}

export interface OneShots {
  command: (args: string[], timeoutMs?: number) => OneShot;
  /** Ends those that run, and lets no more begin. */
  close: () => void;
}

export function createOneShots(launch: LaunchDaemon | undefined, schedule: Schedule): OneShots {
  const underWay = new Set<OneShot>();
  let closed = false;

  return {
    command(args, timeoutMs) {
      if (closed) return ended({ code: undefined });
      if (!launch) return ended({ code: 1, reason: t('errors.core-not-built') });
      const run = follow(launch(args));
      const deadline = timeoutMs === undefined ? undefined : schedule(run.kill, timeoutMs);
      underWay.add(run);
      void run.result.then(() => {
        deadline?.cancel();
        underWay.delete(run);
      });
      return run;
    },
    close() {
      closed = true;
      for (const run of underWay) run.kill();
    },
  };
}

function ended(result: OneShotResult): OneShot {
  return { result: Promise.resolve(result), kill() {} };
}

function follow(child: DaemonProcess): OneShot {
  let told: Omit<OneShotResult, 'code'> = {};
  let end: (code: number | undefined) => void;
  const result = new Promise<OneShotResult>((resolve) => {
    end = (code) => resolve({ ...told, code });
  });
  child.onOutput((line) => {
    told = { ...told, ...readLine(line) };
  });
  child.onExit((code) => end(code));
  return {
    result,
    kill() {
      child.kill();
      end(undefined);
    },
  };
}

function readLine(line: string): Omit<OneShotResult, 'code'> | undefined {
  const reason = /^(?:\S+ )?error: (.+)$/.exec(line.trim())?.[1];
  if (reason) return { reason };
  if (line.startsWith('signed in: ')) return { signedIn: jsonOf(line.slice('signed in: '.length)) };
  if (line.startsWith('seen: ')) return { seen: jsonOf(line.slice('seen: '.length)) };
  return undefined;
}
