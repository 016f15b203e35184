/**
 * Measures how long somebody really works with the application, from samples taken once a second. Time counts
 * only between two samples that agree about it, so that neither a sleep nor a clock that is set back or forward
 * is ever taken for use.
 */
export interface UsageSample {
  /** The wall clock. */
  at: number;
  /** A clock that nobody sets. */
  monotonic: number;
  account?: string;
  /** One of the application's windows is in front and can be seen. */
  active: boolean;
  /** How long nobody has touched the computer. */
  idleMs: number;
}

export interface UsageReport {
  usage_interval_id: string;
  active_seconds: number;
  started_at_ms: number;
  ended_at_ms: number;
  usage_rule_version: 1;
}

export interface ActiveUsageDeps {
  emit: (report: UsageReport, account: string) => void;
  randomUUID: () => string;
}

export interface ActiveUsage {
  sample: (taken: UsageSample) => void;
  /** Reports what has been measured so far. */
  flush: () => void;
  /** The same, and counts nothing before the next sample but one. */
  reset: () => void;
}

interface Interval {
  account: string;
  start: number;
  end: number;
  activeMs: number;
}

const USAGE_IDLE_MS = 60_000;
const USAGE_REPORT_MS = 60_000;
const DAY_MS = 86_400_000;
const LONGEST_GAP_MS = 5000;
/** How far two clocks may drift apart from one sample to the next. */
const CLOCK_AGREEMENT_MS = 50;

export function createActiveUsage({ emit, randomUUID }: ActiveUsageDeps): ActiveUsage {
  let previous: UsageSample | undefined;
  let pending: Interval | undefined;

  function flush(): void {
    if (pending && pending.activeMs > 0) {
      const report: UsageReport = {
        usage_interval_id: randomUUID(),
        active_seconds: pending.activeMs / 1000,
        started_at_ms: pending.start,
        ended_at_ms: pending.end,
        usage_rule_version: 1,
      };
      emit(report, pending.account);
    }
    pending = undefined;
  }

  function credit(account: string, from: number, until: number): void {
    for (let start = from; start < until; ) {
      const midnight = (Math.floor(start / DAY_MS) + 1) * DAY_MS;
      const end = Math.min(until, midnight);
      if (pending?.account !== account || pending.end !== start) flush();
      pending ??= { account, start, end: start, activeMs: 0 };
      pending.activeMs += end - start;
      pending.end = end;
      if (end === midnight || pending.activeMs >= USAGE_REPORT_MS) flush();
      start = end;
    }
  }

  return {
    flush,
    sample(taken) {
      const before = previous;
      previous = taken;
      const elapsed = before ? taken.monotonic - before.monotonic : 0;
      if (before?.account && isOneStretch(before, taken, elapsed)) {
        const untouched = Math.max(0, USAGE_IDLE_MS - before.idleMs);
        credit(before.account, before.at, before.at + Math.min(Math.max(0, taken.at - before.at), untouched));
      }
      const ends =
        !taken.active ||
        taken.idleMs >= USAGE_IDLE_MS ||
        taken.account !== before?.account ||
        elapsed > LONGEST_GAP_MS;
      if (ends) flush();
    },
    reset() {
      flush();
      previous = undefined;
    },
  };
}

function isOneStretch(before: UsageSample, taken: UsageSample, elapsed: number): boolean {
  const clocksAgree = Math.abs(taken.at - before.at - elapsed) < CLOCK_AGREEMENT_MS;
  return (
    before.active &&
    taken.account === before.account &&
    elapsed > 0 &&
    elapsed <= LONGEST_GAP_MS &&
    clocksAgree
  );
}
