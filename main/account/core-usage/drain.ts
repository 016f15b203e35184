/** Sends an account's reports to the back end, a batch at a time. */
import { recordOf } from '../../base/values/stored-values.ts';
import type { QuarroApi } from '../back-end/back-end-client.ts';
import type { LocalStore } from '../stores/local-store.ts';
import type { Leases } from './lease.ts';
import { type CoreStamp, countLosses, type LossEvent } from './loss-counter.ts';
import type { CoreUsageObservation } from './page-records.ts';
import {
  byAge,
  CORE_RESULT_DELIVERIES,
  expired,
  heldDelivery,
  isQueued,
  pendingDeliveries,
  pruneResultDeliveries,
  type ResultDelivery,
} from './result-deliveries.ts';

export const CORE_USAGE_EVENTS = 'core_usage_events';
export const CORE_USAGE_REJECTED = 'core_usage_rejected';

const BATCH = 100;
/** Room in each batch that deliveries leave to observations. */
const LEAST_OBSERVATIONS = 50;
const REMEMBERED_REJECTIONS = 100;

export interface QueuedObservation {
  event: CoreUsageObservation | LossEvent;
  queuedAt: number;
}

interface Batch {
  observations: [id: string, entry: QueuedObservation][];
  deliveries: [id: string, delivery: ResultDelivery][];
}

export interface DrainDeps {
  api: Pick<QuarroApi, 'recordingTimeline'>;
  leases: Leases;
  reports: () => Promise<LocalStore>;
  now: () => number;
  /** Nothing on a platform that the back end doesn't count. */
  stamp: () => CoreStamp | undefined;
}

/** Answers whether anybody was signed in. */
export async function drain({ api, leases, reports, now, stamp }: DrainDeps): Promise<boolean> {
  const lease = await leases.current();
  if (!lease) return false;
  const store = await reports();
  leases.checkNow(lease);
  const present = stamp();
  const batch = nextBatch(waitingObservations(store, now(), present), waitingDeliveries(store, present));
  const events = [...batch.observations, ...batch.deliveries].map(([, { event }]) => event);
  if (events.length === 0) return true;
  // Nothing leaves the queue before the answer has been read and checked. If either fails, the
  // same events wait under the same ids for the next drain.
  const answer = await api.recordingTimeline(events, undefined, lease.generation);
  await leases.check(lease);
  // The account's id may have been learned meanwhile, and the batch has moved to the account's own store.
  const storeNow = await reports();
  // Opening the store again takes time too, so the lease is compared once more right before the
  // writes.
  leases.checkNow(lease);
  const rejected = rejectedIn(
    answer,
    events.map(({ eventId }) => eventId),
  );
  settle(storeNow, batch, rejected, now());
  return true;
}

type Observations = Batch['observations'];
type Deliveries = Batch['deliveries'];

/** Oldest first, without those that have waited too long. Queues may be long, so each is read once if it can. */
function waitingObservations(store: LocalStore, now: number, stamp: CoreStamp | undefined): Observations {
  const queue = queuedObservations(store);
  // A drop rewrites the queue, so the copy read before it still holds what is gone and lacks the
  // loss report.
  return dropExpired(store, queue, now, stamp) ? queuedObservations(store) : queue;
}

function waitingDeliveries(store: LocalStore, stamp: CoreStamp | undefined): Deliveries {
  const pending = pendingDeliveries(store);
  // Without a stamp no loss could be reported, so nothing is pruned and the deliveries go out as
  // they are.
  return stamp && pruneResultDeliveries(store, pending, stamp) ? pendingDeliveries(store) : pending;
}

function dropExpired(
  store: LocalStore,
  queue: Observations,
  now: number,
  stamp: CoreStamp | undefined,
): boolean {
  // Loss reports are left out, or giving one up would itself count as a lost observation. With
  // 5,003 observations, none of them too old, the first three are lost.
  const lost = expired(
    queue.filter(([, { event }]) => event.kind !== 'loss'),
    now,
  );
  if (lost.length === 0) return false;
  // Thrown before anything is written, so that no observation is dropped uncounted.
  if (!stamp) throw new Error('Desktop telemetry platform is unavailable.');
  const { counter, event } = countLosses(store, CORE_USAGE_EVENTS, lost.length, stamp);
  // A new report covers the earlier ones of its counter. After a report of 3, two more losses give
  // a report of 5, and the one of 3 is removed.
  const outdated = queue.filter(([, entry]) => {
    return entry.event.kind === 'loss' && entry.event.counterId === counter.counterId;
  });
  store.saveRecords(
    CORE_USAGE_EVENTS,
    [{ id: event.eventId, value: { event, queuedAt: now } satisfies QueuedObservation }],
    [...lost, ...outdated].map(([id]) => id),
    JSON.stringify(counter),
  );
  console.warn('[CORE_USAGE] expired observations', lost.length);
  return true;
}

function nextBatch(waiting: Observations, pending: Deliveries): Batch {
  // With 80 deliveries waiting, up to 50 observations go and deliveries fill the rest. With 10
  // waiting, there is room for 90 observations. If just 20 observations wait beside 200
  // deliveries, 80 deliveries go.
  const observations = waiting.slice(0, Math.max(LEAST_OBSERVATIONS, BATCH - pending.length));
  return { observations, deliveries: pending.slice(0, BATCH - observations.length) };
}

function queuedObservations(store: LocalStore): Observations {
  // Entries that don't have the form of a queued one are passed over but stay in the store. The
  // order matters to `expired`, which gives up the first ones when there are too many.
  return [...store.records(CORE_USAGE_EVENTS)]
    .flatMap(([id, value]): Observations => (isQueued<QueuedObservation>(value) ? [[id, value]] : []))
    .sort(byAge);
}

/** The answer has to say of every event of the batch, and of no other, whether it was taken. */
function rejectedIn(answer: unknown, sent: readonly string[]): Set<string> {
  const { acceptedEventIds: accepted, rejectedEventIds: rejected } = recordOf(answer);
  if (Array.isArray(accepted) && Array.isArray(rejected)) {
    const told: unknown[] = [...accepted, ...rejected];
    // No id may be told twice, and as many must be told as were sent. For a and b sent, accepted
    // [a, b] with rejected [b] fails: three are told, but two are distinct.
    const complete = new Set(told).size === told.length && told.length === sent.length;
    if (complete && sent.every((id) => told.includes(id))) return new Set(rejected);
  }
  throw new Error('Invalid core usage acknowledgement.');
}

/**
 * Observations are removed whether they were taken or not. Deliveries stay with their new state,
 * because their ids keep the same result from being recorded again. Rejected ids are written down
 * before their observations are gone.
 */
function settle(store: LocalStore, batch: Batch, rejected: ReadonlySet<string>, now: number): void {
  if (rejected.size > 0) rememberRejected(store, rejected, now);
  store.saveRecords(
    CORE_USAGE_EVENTS,
    [],
    batch.observations.map(([id]) => id),
  );
  // A delivery that was replaced on its way has not been sent yet.
  const settled = batch.deliveries.flatMap(([id, { event }]) => {
    // Loss reports can change like this: pruning saves a new one under the same `loss:` id with a
    // fresh event id. A delivery that is no longer held is passed over as well.
    const held = heldDelivery(store, id);
    if (held?.event.eventId !== event.eventId) return [];
    const state: ResultDelivery['state'] = rejected.has(event.eventId) ? 'rejected' : 'accepted';
    return [{ id, value: { ...held, state } }];
  });
  store.saveRecords(CORE_RESULT_DELIVERIES, settled);
}

function rememberRejected(store: LocalStore, rejected: ReadonlySet<string>, now: number): void {
  store.saveRecords(
    CORE_USAGE_REJECTED,
    [...rejected].map((id) => ({ id, value: { at: now } })),
  );
  const newestFirst = [...store.records(CORE_USAGE_REJECTED)].sort(([, one], [, other]) => {
    return Number(recordOf(other).at) - Number(recordOf(one).at);
  });
  // With 103 remembered, the three oldest are removed.
  store.saveRecords(
    CORE_USAGE_REJECTED,
    [],
    newestFirst.slice(REMEMBERED_REJECTIONS).map(([id]) => id),
  );
  console.warn('[CORE_USAGE] rejected observations', rejected.size);
}
