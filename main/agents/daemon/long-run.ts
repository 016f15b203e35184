/**
 * The life of the daemon's long run: when it starts, how it comes back after a crash, how it waits while another
 * copy holds this computer, and how it is stopped. There is at most one process, and only that one is listened to.
 */
import { oneAtATime } from '../../base/one-at-a-time.ts';
import { type Schedule, type Scheduled, waitAtMost } from '../../base/schedule.ts';
import {
  type DaemonMessage,
  type DaemonProcess,
  daemonMessageOf,
  type LaunchDaemon,
} from './daemon-protocol.ts';
import type { DaemonStatus } from './daemon-status.ts';

export type Phase =
  | 'idle'
  | 'unpaired'
  | 'starting'
  | 'running'
  /** Another copy of the daemon holds this computer. */
  | 'attached'
  | 'failed'
  | 'stopping'
  | 'disposed';

const ALREADY_RUNNING_EXIT = 75;
const UNPAIRED_EXIT = 1;
const RESTART_MS = [5_000, 15_000, 60_000] as const;
const ATTACH_RETRY_MS = 30_000;
const STOP_TIMEOUT_MS = 12_000;
const QUIT_STOP_TIMEOUT_MS = 2_000;

export interface Run {
  child: DaemonProcess;
  exited: Promise<void>;
}

export interface LongRunDeps {
  /** None when the build holds no daemon. */
  launch: LaunchDaemon | undefined;
  paired: () => Promise<boolean>;
  prepare: () => Promise<void>;
  /** Stopping the daemon for a quit brings about the very changes that would start it again. */
  isQuitting: () => boolean;
  /** A run has spoken for the first time, and is about to count as running. */
  onFirstStatus: (run: Run) => void;
  /** The messages that are not about the run itself. */
  onMessage: (message: Exclude<DaemonMessage, { type: 'status' | 'stop.refused' }>, run: Run) => void;
  onChange: () => void;
  log: (line: string) => void;
  schedule: Schedule;
}

export function createLongRun(deps: LongRunDeps) {
  const { launch, paired, prepare, isQuitting, onChange, log, schedule } = deps;
  let phase: Phase = 'idle';
  let current: Run | undefined;
  let status: DaemonStatus | undefined;
  let crashes = 0;
  let retry: Scheduled | undefined;
  let starting: Promise<void> | undefined;
  /** Pieces of work under way that need the daemon stopped. Nothing starts until all have ended. */
  let holds = 0;
  /** How often the application has called everything off. A start that was asked for before that is void. */
  let halts = 0;
  /** Set only during an idle restart. */
  let stopRefused: (() => void) | undefined;
  const replacing = oneAtATime();

  function enter(next: Phase): void {
    if (phase !== 'disposed') phase = next;
  }

  function start(): Promise<void> {
    if (starting) return starting;
    const own = begin().finally(() => {
      if (starting === own) starting = undefined;
    });
    starting = own;
    return own;
  }

  function startUnwatched(): void {
    start().catch((failure) => log(`[core] could not start noriva-desktop: ${failure}`));
  }

  async function begin(): Promise<void> {
    const haltsBefore = halts;
    const mayStart = () =>
      halts === haltsBefore && holds === 0 && !current && phase !== 'disposed' && !isQuitting();
    if (!mayStart()) return;
    if (!launch) return settle('idle');
    const isPaired = await paired();
    if (!mayStart()) return;
    if (!isPaired) return settle('unpaired');
    await prepare().catch((failure) => log(`[core] could not prepare: ${failure}`));
    if (mayStart()) follow(launch(['run']));
  }

  function settle(next: Phase): void {
    enter(next);
    onChange();
  }

  function follow(child: DaemonProcess): void {
    const exited = new Promise<void>((resolve) => {
      child.onExit((code) => {
        resolve();
        if (run === current) afterExit(code);
      });
    });
    const run = { child, exited };
    current = run;
    child.onMessage((sent) => {
      const message = run === current ? daemonMessageOf(sent) : undefined;
      if (message?.type === 'status') takeStatus(message.status, run);
      else if (message?.type === 'stop.refused') stopRefused?.();
      else if (message) deps.onMessage(message, run);
    });
    settle('starting');
  }

  function takeStatus(told: DaemonStatus, run: Run): void {
    crashes = 0;
    // One that was told to stop still reports while it winds down, and its exit must not look like a crash.
    if (phase === 'starting') {
      deps.onFirstStatus(run);
      enter('running');
    }
    status = told;
    onChange();
  }

  function forget(): void {
    current = undefined;
    status = undefined;
  }

  function afterExit(code: number | undefined): void {
    forget();
    if (phase === 'stopping' || phase === 'disposed') return;
    if (stopRefused) {
      settle('idle');
    } else if (code === ALREADY_RUNNING_EXIT) {
      log('[core] another noriva-desktop holds this Mac, attaching to it');
      retryAfter(ATTACH_RETRY_MS);
      settle('attached');
    } else if (code === UNPAIRED_EXIT) {
      log('[core] noriva-desktop stopped; it starts again when this Mac is paired');
      settle('failed');
    } else {
      log(`[core] noriva-desktop exited (${code ?? 'signal'}), starting it again`);
      retryAfter(RESTART_MS[crashes] ?? RESTART_MS[2]);
      crashes += 1;
      settle('failed');
    }
  }

  function retryAfter(milliseconds: number): void {
    retry?.cancel();
    retry = schedule(startUnwatched, milliseconds);
  }

  async function release(budget: number): Promise<void> {
    retry?.cancel();
    enter('stopping');
    if (current) await stopChild(current, budget);
    forget();
    enter('idle');
  }

  async function stopChild({ child, exited }: Run, budget: number): Promise<void> {
    child.postMessage({ type: 'stop' });
    if (!(await waitAtMost(schedule, budget, exited))) child.kill();
  }

  async function holding<Result>(work: () => Promise<Result>): Promise<Result> {
    holds += 1;
    try {
      return await work();
    } finally {
      holds -= 1;
    }
  }

  /** Answers whether it has stopped. One that neither stops nor refuses is killed. */
  async function stopIfIdle({ child, exited }: Run): Promise<boolean> {
    const deadline = schedule(child.kill, STOP_TIMEOUT_MS);
    const stopped = await new Promise<boolean>((resolve) => {
      stopRefused = () => resolve(false);
      void exited.then(() => resolve(true));
      child.postMessage({ type: 'stop', ifIdle: true });
    });
    deadline.cancel();
    stopRefused = undefined;
    return stopped;
  }

  return {
    phase: () => phase,
    status: () => status,
    /** The run that takes commands. */
    running: () => (phase === 'running' ? current : undefined),
    isCurrent: (run: Run) => run === current,
    start,
    startUnwatched,
    unpaired: () => settle('unpaired'),

    /** Does work for which no daemon may run, and leaves it stopped. */
    whileStopped: <Result>(work: () => Promise<Result>): Promise<Result> =>
      holding(() =>
        replacing(async () => {
          await release(STOP_TIMEOUT_MS);
          onChange();
          return work();
        }),
      ),

    async restartIfIdle(): Promise<boolean> {
      const run = current;
      const haltsBefore = halts;
      if (run && (holds > 0 || !(await holding(() => stopIfIdle(run))))) return false;
      if (halts !== haltsBefore) return false;
      await start();
      return true;
    },

    /** Stops quickly, since the application is leaving, and stays stopped while what leaves with it does. */
    async halt(alongside: () => unknown): Promise<void> {
      halts += 1;
      starting = undefined;
      await holding(() => Promise.all([release(QUIT_STOP_TIMEOUT_MS), alongside()]));
    },

    /** Nothing starts any more. */
    close: () => enter('disposed'),
  };
}
