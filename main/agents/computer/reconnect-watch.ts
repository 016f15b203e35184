/** Gives a daemon that went offline a while to come back, before the person is told that it didn't. */
import type { Schedule, Scheduled } from '../../base/schedule.ts';
import type { AgentsStatus } from './agents-status.ts';
import type { ConnectionView } from './auto-connect.ts';

const RECONNECT_WITHIN_MS = 30_000;

export type WatchState = 'connecting' | 'failed' | undefined;

export interface ReconnectWatchDeps {
  schedule: Schedule;
  /** Told when the time is up, and of nothing that its caller brought about. */
  onChange: () => void;
  withinMs?: number;
}

export interface ReconnectWatch {
  observe: (status: Pick<AgentsStatus, 'state'>) => void;
  /** The person tries again: it gets its time once more. */
  retry: () => void;
  state: () => WatchState;
  dispose: () => void;
}

export function createReconnectWatch(deps: ReconnectWatchDeps): ReconnectWatch {
  const { schedule, onChange, withinMs = RECONNECT_WITHIN_MS } = deps;
  let state: WatchState;
  let timer: Scheduled | undefined;

  function wait(): void {
    timer?.cancel();
    state = 'connecting';
    timer = schedule(() => {
      state = 'failed';
      onChange();
    }, withinMs);
  }

  function dispose(): void {
    timer?.cancel();
    state = undefined;
  }

  return {
    observe(status) {
      if (status.state !== 'not_running') dispose();
      else if (!state) wait();
    },
    retry() {
      if (state) wait();
    },
    state: () => state,
    dispose,
  };
}

/** What pages are told of this computer's way to the account. */
export function connectionView(
  state: AgentsStatus['state'],
  watch: WatchState,
  { connecting, connectError }: ConnectionView,
  failedText: string,
): ConnectionView {
  if (connecting || watch === 'connecting') return { connecting: true };
  if (watch === 'failed') return { connectError: failedText };
  return state !== 'ready' && connectError ? { connectError } : {};
}
