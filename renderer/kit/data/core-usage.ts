/**
 * What the page tells of its use: when something was asked, and when its result could be seen. Each observation is
 * stamped as it happens, by the page's own clock, and only ever sent under the sign-in that it happened in. Now and
 * then the page's clock is set against the back end's. All of it is best effort: nothing here may disturb a screen.
 */
import type {
  ClockProbe,
  CoreUsageLease,
  CoreUsageObservation,
} from '../../../main/account/core-usage/page-records.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';

/** A bridge that may lack the family: then nothing is recorded. */
export type UsageBridge = { readonly coreUsage?: BridgeObject['coreUsage'] };

type Facts<Observation> = Observation extends unknown
  ? Omit<Observation, 'eventId' | 'clockId' | 'occurredAtMs' | 'monotonicMs'>
  : never;

export type CoreUsageFacts = Facts<
  Extract<CoreUsageObservation, { kind: 'input' | 'visible' | 'feedback_shown' }>
>;

export interface CapturedObservation {
  /** The sign-in that it happened in. */
  owner: Promise<CoreUsageLease | undefined>;
  /** Answers whether it was sent. It may be sent again until it was: it counts once. */
  append: () => Promise<boolean>;
}

interface PageClocks {
  now: () => number;
  /** Milliseconds since the page began, with fractions. */
  monotonic: () => number;
  newId: () => string;
}

interface UsageAccount {
  context: Promise<CoreUsageLease | undefined>;
  probing: boolean;
  needsProbe: boolean;
}

export function createCoreUsage({ now, monotonic, newId }: PageClocks) {
  const clockId = newId();
  const accounts = new WeakMap<UsageBridge, UsageAccount>();

  function newAccount(api: UsageBridge): UsageAccount {
    const context = api.coreUsage?.context().catch(() => undefined) ?? Promise.resolve(undefined);
    const account = { context, probing: false, needsProbe: false };
    accounts.set(api, account);
    return account;
  }

  function accountOf(api: UsageBridge): UsageAccount {
    return accounts.get(api) ?? newAccount(api);
  }

  function startCoreUsageAccount(api: UsageBridge) {
    newAccount(api);
    probeCoreClock(api);
  }

  function resetCoreUsageAccount(api: UsageBridge) {
    accounts.delete(api);
  }

  /** The account under which the pages' reporter sends what it observes, if it may. */
  async function productAccount(api: UsageBridge): Promise<CoreUsageLease | undefined> {
    return api.coreUsage && accountOf(api).context;
  }

  /** However often it is asked for, one probe runs at a time and one more follows it. */
  async function probeCoreClock(api: UsageBridge): Promise<void> {
    const { coreUsage } = api;
    if (!coreUsage) return;
    const account = accountOf(api);
    if (account.probing) {
      account.needsProbe = true;
      return;
    }
    account.probing = true;
    const isCurrent = () => accounts.get(api) === account;
    await anchorClock(coreUsage, account, isCurrent).catch(() => {});
    account.probing = false;
    if (!account.needsProbe || !isCurrent()) return;
    account.needsProbe = false;
    await probeCoreClock(api);
  }

  async function anchorClock(
    coreUsage: BridgeObject['coreUsage'],
    { context }: UsageAccount,
    isCurrent: () => boolean,
  ) {
    const lease = await context;
    if (!lease || !isCurrent()) return;
    const probe: ClockProbe = { probeId: newId(), clockId, sentMonotonicMs: monotonic() };
    const { probeId } = await coreUsage.probe(lease, probe);
    const receivedMonotonicMs = monotonic();
    if (!isCurrent() || probeId !== probe.probeId) return;
    await coreUsage.append(lease, {
      ...probe,
      kind: 'clock_anchor',
      eventId: newId(),
      occurredAtMs: now(),
      monotonicMs: receivedMonotonicMs,
      receivedMonotonicMs,
    });
  }

  function captureCoreObservation(api: UsageBridge, facts: CoreUsageFacts): CapturedObservation {
    const { coreUsage } = api;
    if (!coreUsage) return { owner: Promise.resolve(undefined), append: async () => false };
    const { context } = accountOf(api);
    const event: CoreUsageObservation = {
      ...facts,
      eventId: newId(),
      clockId,
      occurredAtMs: now(),
      monotonicMs: monotonic(),
    };

    async function append() {
      const lease = await context;
      const account = accounts.get(api);
      const current = await account?.context;
      if (!coreUsage || !lease || !isSameLease(lease, current) || accounts.get(api) !== account) return false;
      await coreUsage.append(lease, event);
      probeCoreClock(api);
      return true;
    }
    return { owner: context, append: () => append().catch(() => false) };
  }

  function recordCoreObservation(api: UsageBridge, facts: CoreUsageFacts): Promise<boolean> {
    return captureCoreObservation(api, facts).append();
  }

  return {
    startCoreUsageAccount,
    resetCoreUsageAccount,
    productAccount,
    probeCoreClock,
    captureCoreObservation,
    recordCoreObservation,
  };
}

function isSameLease(lease: CoreUsageLease, other: CoreUsageLease | undefined): boolean {
  return lease.generation === other?.generation && lease.owner === other.owner;
}

export const {
  startCoreUsageAccount,
  resetCoreUsageAccount,
  productAccount,
  probeCoreClock,
  captureCoreObservation,
  recordCoreObservation,
} = createCoreUsage({
  now: Date.now,
  monotonic: () => performance.now(),
  newId: () => crypto.randomUUID(),
});
