/**
 * What the parts of one connection share. Whatever enters it (a call, a message, a timer) is one batch of work: its
 * events go out at once, and the owner hears when it is over, so that it can publish once for all of them.
 */
import type { Now, Schedule, Scheduled } from '../../base/schedule.ts';
import type { ConnectionStats, ScribeEvent } from './scribe-events.ts';

export interface Timer {
  /** In the place of what it was set to before. */
  set: (callback: () => void, milliseconds: number) => void;
  cancel: () => void;
  isSet: () => boolean;
}

export interface ConnectionContext {
  stats: ConnectionStats;
  now: Now;
  /** The meeting's time of the first frame that was sent. The service counts from there. */
  offsetMs?: number;
  emit: (event: ScribeEvent) => void;
  batch: (work: () => void) => void;
  timer: () => Timer;
  /** No event goes out any more, and no timer is set. */
  silence: () => void;
}

export interface ContextDeps {
  now: Now;
  schedule: Schedule;
  onEvent: (event: ScribeEvent) => void;
  onSettled: () => void;
}

export function createContext(stats: ConnectionStats, deps: ContextDeps): ConnectionContext {
  const timers: Timer[] = [];
  let depth = 0;
  let hasEmitted = false;
  let isSilent = false;

  function batch(work: () => void): void {
    depth++;
    try {
      work();
    } finally {
      if (--depth === 0 && hasEmitted) {
        hasEmitted = false;
        deps.onSettled();
      }
    }
  }

  function timer(): Timer {
    let scheduled: Scheduled | undefined;
    const made: Timer = {
      set(callback, milliseconds) {
        made.cancel();
        if (isSilent) return;
        scheduled = deps.schedule(() => {
          scheduled = undefined;
          batch(callback);
        }, milliseconds);
      },
      cancel() {
        scheduled?.cancel();
        scheduled = undefined;
      },
      isSet: () => scheduled !== undefined,
    };
    timers.push(made);
    return made;
  }

  return {
    stats,
    now: deps.now,
    batch,
    timer,
    emit(event) {
      if (isSilent) return;
      hasEmitted = true;
      deps.onEvent(event);
    },
    silence() {
      isSilent = true;
      for (const each of timers) each.cancel();
    },
  };
}
