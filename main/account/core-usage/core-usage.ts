/**
 * Tells the back end how the product's results reach the user here: when one arrived, when a window showed it,
 * and what the user did then. Everything waits on this computer until the back end has taken it.
 */
import { randomUUID } from 'node:crypto';
import type { Now, Schedule, Scheduled } from '../../base/schedule.ts';
import type { Trace } from '../../base/trace.ts';
import type { QuarroApi } from '../back-end/back-end-client.ts';
import { AuthRequiredError, StaleSessionError } from '../sign-in/sign-in-errors.ts';
import { accountKey } from '../stores/account-key.ts';
import { CORE_USAGE_EVENTS, drain, type QueuedObservation } from './drain.ts';
import { createLeases, type LeaseDeps } from './lease.ts';
import type { CoreStamp } from './loss-counter.ts';
import { coreClockProbe, desktopCoreEvent } from './observations.ts';
import type { ClockReceipt, CoreUsageLease, CoreUsagePlatform } from './page-records.ts';
import { createResultObserver, type ResultObserver } from './result-observer.ts';
import type { UsageReports } from './usage-reports.ts';

const DRAIN_INTERVAL_MS = 30_000;
/** What only somebody who looks at the window can have seen or done. */
const NEEDS_FOCUS = ['visible', 'feedback_shown', 'input'];

export interface CoreUsageDeps extends LeaseDeps {
  api: Pick<QuarroApi, 'recordingTimeline'>;
  trace: Trace;
  /** Told the name of an operation that failed. */
  report: (operation: string) => void;
  /** Nothing where the back end doesn't count. */
  platform?: CoreUsagePlatform;
  reports: Pick<UsageReports, 'open' | 'opened'>;
  senderExists: (pageId: number) => boolean;
  focused: (pageId: number) => boolean;
  now: Now;
  /** Milliseconds of a clock that nobody sets. */
  monotonic: Now;
  schedule: Schedule;
}

export interface CoreUsage {
  context: (pageId?: number) => Promise<CoreUsageLease | undefined>;
  append: (pageId: number, lease: unknown, observation: unknown) => Promise<void>;
  probe: (pageId: number, lease: unknown, clockProbe: unknown) => Promise<ClockReceipt>;
  /** Nothing when the work's sign-in is no longer the current one. */
  resultDelivery: (generation: number) => Promise<ResultObserver | undefined>;
  resume: () => void;
  close: () => void;
}

export function createCoreUsage(deps: CoreUsageDeps): CoreUsage {
  const { api, trace, report, platform, owner, reports, senderExists, focused, now, monotonic, schedule } =
    deps;
  const clockId = randomUUID();
  const leases = createLeases(deps);
  let draining = false;
  let timer: Scheduled | undefined;
  let stopped = false;

  const stampOn = (platform: CoreUsagePlatform): CoreStamp => ({
    platform,
    clockId,
    occurredAtMs: now(),
    monotonicMs: monotonic(),
  });

  /** Says what a failure means for the operation. One that belongs to an ended sign-in is none. */
  function outcomeOf(failure: unknown, operation: string) {
    if (failure instanceof StaleSessionError || failure instanceof AuthRequiredError) {
      return { outcome: 'cancelled' };
    }
    report(operation);
    console.warn('[CORE_USAGE] diagnostic operation failed', operation);
    return { outcome: 'error' };
  }

  /** Runs work that may fail to its caller, and reports when it does. */
  function traced<Result>(phase: string, operation: string, work: () => Promise<Result>): Promise<Result> {
    return trace(
      'telemetry_delivery',
      async (note) => {
        try {
          const result = await work();
          note({ outcome: 'completed' });
          return result;
        } catch (failure) {
          note(outcomeOf(failure, operation));
          throw failure;
        }
      },
      { phase },
    );
  }

  /** Sends what waits, one drain at a time: whoever asks meanwhile gets the one that runs. */
  function startDrain(): void {
    if (draining) return;
    draining = true;
    trace('telemetry_delivery', async (note) => {
      try {
        const signedIn = await drain({
          api,
          leases,
          reports: reports.open,
          now,
          stamp: () => platform && stampOn(platform),
        });
        note({ outcome: signedIn ? 'completed' : 'skipped' });
      } catch (failure) {
        note(outcomeOf(failure, 'delivery_failed'));
      } finally {
        draining = false;
        if (!stopped) timer ??= schedule(drainAgain, DRAIN_INTERVAL_MS);
      }
    });
  }

  function drainAgain(): void {
    timer = undefined;
    startDrain();
  }

  function requireSender(pageId: number): void {
    if (!senderExists(pageId)) throw new Error('Invalid core usage window.');
  }

  async function observe(generation: number): Promise<ResultObserver | undefined> {
    const lease = await leases.current();
    if (!lease || lease.generation !== generation || !platform) return undefined;
    const signedIn = await owner();
    await leases.check(lease);
    if (!signedIn) return undefined;
    const store = await reports.open();
    await leases.check(lease);
    return createResultObserver({
      lease,
      leases,
      reports: () => reports.opened() ?? store,
      account: accountKey(signedIn),
      stamp: () => stampOn(platform),
      drain: startDrain,
      guarded(operation, step) {
        trace('telemetry_delivery', (note) => {
          try {
            step();
          } catch (failure) {
            note(outcomeOf(failure, operation));
          }
        });
      },
    });
  }

  return {
    async context(pageId) {
      const lease = await leases.current();
      return pageId === undefined || senderExists(pageId) ? lease : undefined;
    },
    async append(pageId, lease, observation) {
      requireSender(pageId);
      const event = desktopCoreEvent(observation);
      if (NEEDS_FOCUS.includes(event.kind) && !focused(pageId)) {
        throw new Error('Core result window is not visible.');
      }
      await traced('append', 'append_failed', async () => {
        const current = await leases.check(lease);
        const store = await reports.open();
        leases.checkNow(current);
        const value: QueuedObservation = { event, queuedAt: now() };
        store.saveRecords(CORE_USAGE_EVENTS, [{ id: event.eventId, value }]);
        startDrain();
      });
    },
    async probe(pageId, lease, clockProbe) {
      requireSender(pageId);
      const probe = coreClockProbe(clockProbe);
      return traced('clock_probe', 'clock_probe_failed', async () => {
        const current = await leases.check(lease);
        const answer = await api.recordingTimeline([], probe, current.generation);
        await leases.check(lease);
        const receipt = answer.clockProbe;
        if (receipt?.probeId !== probe.probeId || !Number.isFinite(receipt.serverAtMs)) {
          throw new Error('Invalid clock probe receipt.');
        }
        return receipt;
      });
    },
    resultDelivery: (generation) =>
      traced('result_delivery', 'result_observer_failed', () => observe(generation)).catch(() => undefined),
    resume() {
      stopped = false;
      startDrain();
    },
    close() {
      stopped = true;
      timer?.cancel();
      timer = undefined;
    },
  };
}
