import { repeat } from '../../base/repeat.ts';
import type { Now, Schedule, Scheduled } from '../../base/schedule.ts';
import type { ActiveUsage } from './active-usage.ts';

const SAMPLE_MS = 1000;

export interface UsageSamplerDeps {
  usage: ActiveUsage;
  /** The number of the sign-in. */
  generation: () => number;
  accountId: () => Promise<string | undefined>;
  /** Whether one of the main windows is in front, visible and not minimized. */
  inFront: () => boolean;
  /** Whole seconds since somebody last touched the computer. */
  idleSeconds: () => number;
  /** Another sign-in is the current one. */
  signInChanged: () => void;
  now: Now;
  monotonic: Now;
  schedule: Schedule;
}

export interface UsageSampler {
  start: () => void;
  /** Reports what is measured, and measures no more. */
  stop: () => void;
  /** The computer sleeps or is locked. */
  suspend: () => void;
  resume: () => void;
}

/** Looks once a second whether the application is being used, and by whom. */
export function createUsageSampler(deps: UsageSamplerDeps): UsageSampler {
  const { usage, generation, accountId, inFront, idleSeconds, now, monotonic, schedule } = deps;
  let sampling: Scheduled | undefined;
  let suspended = false;
  let seen = generation();

  async function sampleUsage(): Promise<void> {
    const current = generation();
    if (current !== seen) {
      seen = current;
      usage.reset();
      deps.signInChanged();
    }
    try {
      const account = await accountId();
      if (generation() !== current || !sampling) return;
      const active = !suspended && inFront();
      usage.sample({ at: now(), monotonic: monotonic(), account, active, idleMs: idleSeconds() * 1000 });
    } catch {
      usage.reset();
    }
  }

  function setSuspended(asleep: boolean): void {
    suspended = asleep;
    usage.reset();
  }

  return {
    start() {
      sampling ??= repeat(schedule, () => void sampleUsage(), SAMPLE_MS);
    },
    stop() {
      sampling?.cancel();
      sampling = undefined;
      usage.reset();
    },
    suspend: () => setSuspended(true),
    resume: () => setSuspended(false),
  };
}
