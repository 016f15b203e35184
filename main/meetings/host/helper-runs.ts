/** Keeps one run of the helper going while it is wanted: starts it, starts it again after a crash, and stops it. */
import type { Schedule, Scheduled } from '../../base/schedule.ts';
import { messageOf } from '../../base/values/message-of.ts';
import type { HelperCommand, HelperProcess, SpawnHelper } from '../helper/helper-protocol.ts';

/** After the first, the second and every later exit that nobody asked for. */
export const RESTART_MS = [5000, 15_000, 60_000] as const;
export const STOP_TIMEOUT_MS = 12_000;

export interface HelperRun {
  send: (command: HelperCommand) => void;
  /** It still runs and is not being stopped: what it is told will be done. */
  isListening: () => boolean;
  /** The account that was signed in at its start, whose meetings it records. */
  owner: Promise<string | undefined>;
}

export interface HelperRunsDeps {
  spawn: SpawnHelper;
  account: () => Promise<string | undefined>;
  started: () => void;
  heard: (message: unknown, run: HelperRun) => void;
  exited: () => void;
  changed: () => void;
  log: (line: string) => void;
  schedule: Schedule;
}

interface Running {
  process: HelperProcess;
  ready: boolean;
  /** Ends with the exit or the kill. The run counts as stopping until its exit is seen. */
  stopping?: Promise<void>;
  stopped?: () => void;
}

export function createHelperRuns(deps: HelperRunsDeps) {
  const { schedule, changed } = deps;
  let wanted = false;
  let current: Running | undefined;
  let crashes = 0;
  let restart: Scheduled | undefined;

  function start(): void {
    if (!wanted || current) return;
    const owner = deps.account().catch(() => undefined);
    let process: HelperProcess;
    try {
      process = deps.spawn();
    } catch (failure) {
      // Some refusals, such as that of a program for another processor, are thrown instead of reported.
      deps.log(`[meeting] helper could not be started: ${messageOf(failure)}`);
      startLater();
      return;
    }
    const running: Running = { process, ready: false };
    const run: HelperRun = {
      send: (command) => process.send(command),
      isListening: () => current === running && !running.stopping,
      owner,
    };
    current = running;
    deps.started();
    process.onMessage((message) => current === running && deps.heard(message, run));
    process.onExit((code) => exited(running, code));
  }

  function startLater(): void {
    restart?.cancel();
    restart = schedule(start, RESTART_MS[crashes] ?? RESTART_MS[2]);
    crashes += 1;
  }

  function exited(running: Running, code: number | undefined): void {
    running.stopped?.();
    if (current !== running) return;
    current = undefined;
    deps.exited();
    if (wanted && !running.stopping) {
      deps.log(`[meeting] helper exited (${code ?? 'signal'}), starting it again`);
      startLater();
    }
    changed();
    if (running.stopping) start();
  }

  function stopRun(): Promise<void> {
    wanted = false;
    restart?.cancel();
    const running = current;
    if (!running) return Promise.resolve();
    if (running.stopping) return running.stopping;
    running.stopping = new Promise((resolve) => {
      const kill = schedule(() => {
        running.process.kill();
        resolve();
      }, STOP_TIMEOUT_MS);
      running.stopped = () => {
        kill.cancel();
        resolve();
      };
    });
    running.process.send({ type: 'shutdown' });
    changed();
    return running.stopping;
  }

  return {
    isReady: () => current?.ready === true,
    isStopping: () => current?.stopping !== undefined,
    becameReady(): void {
      if (current) current.ready = true;
      crashes = 0;
    },
    /** Whether a helper runs to take it. */
    send(command: HelperCommand): boolean {
      current?.process.send(command);
      return current !== undefined;
    },
    setWanted(isWanted: boolean): void {
      wanted = isWanted;
      if (isWanted) start();
      else void stopRun();
    },
    async stop(intent: string): Promise<void> {
      if (intent === 'prepare-update') {
        await current?.process.finishCapture?.();
        return;
      }
      if (intent === 'exit') current?.process.cancelFinalization?.();
      await stopRun();
    },
  };
}
