/**
 * When to do something about a microphone: one that ends, or gives nothing but zeros, is opened anew once in each
 * spell of trouble and then called unavailable once. Any sound ends the spell.
 */

/** Even a quiet room is above the last bit. */
export const SILENT_PEAK = 1 / 65_536;
const SILENT_SECONDS = 15;

export type Verdict = 'restart' | 'unavailable' | undefined;

export interface MicWatch {
  /** One block, with the time of its end in seconds. */
  feed: (peak: number, time: number) => Verdict;
  ended: () => Verdict;
  /** The restart is over: a new microphone is in place, or none could be had. */
  attached: () => void;
  failed: () => void;
  pause: () => void;
}

export function createMicWatch(): MicWatch {
  let quietSince: number | undefined;
  let restarted = false;
  let reported = false;
  let restarting = false;

  function nextStep(): Verdict {
    if (!restarted) {
      restarted = true;
      restarting = true;
      return 'restart';
    }
    if (reported) return undefined;
    reported = true;
    return 'unavailable';
  }

  return {
    feed(peak, time) {
      if (restarting) return undefined;
      if (peak >= SILENT_PEAK) {
        quietSince = undefined;
        restarted = false;
        reported = false;
        return undefined;
      }
      quietSince ??= time;
      if (time - quietSince < SILENT_SECONDS) return undefined;
      quietSince = time;
      return nextStep();
    },
    ended() {
      if (restarting) return undefined;
      quietSince = undefined;
      return nextStep();
    },
    attached() {
      restarting = false;
      quietSince = undefined;
    },
    failed() {
      restarting = false;
      restarted = true;
      reported = true;
    },
    pause() {
      quietSince = undefined;
    },
  };
}
