/**
 * How the product's results reach this computer: each is recorded once when it comes from the back end and once
 * when it is saved here. The second is written together with the result itself, as an intent in the mirror, and
 * then moved to the reports of the account that it belongs to.
 */
import { isRecord, recordOf } from '../../base/values/stored-values.ts';
import type { LocalStore, StoredValue } from '../stores/local-store.ts';
import { type CoreStamp, countLosses, type LossEvent } from './loss-counter.ts';

export const CORE_RESULT_DELIVERIES = 'core_result_deliveries';
export const CORE_RESULT_DELIVERY_INTENTS = 'core_result_delivery_intents';

const RETENTION_MS = 30 * 24 * 60 * 60 * 1000;
const MAX_EVENTS = 5_000;
const SETTLED_RETENTION_MS = 3 * RETENTION_MS;

export interface ResultIdentity {
  resultKind: 'transcript' | 'summary' | 'answer';
  resultId: string;
  resultVersion: string;
  contentState: 'complete' | 'snapshot';
}

export type DeliveryPhase = 'received' | 'local_available';

export interface ResultDeliveryEvent extends ResultIdentity, CoreStamp {
  kind: 'result_delivery';
  phase: DeliveryPhase;
  eventId: string;
}

/** A delivery on its way to the reports of an account. */
export interface ResultDeliveryIntent {
  /** A user id, or a sign-in's key while its user isn't known yet. */
  account: string;
  event: ResultDeliveryEvent;
  queuedAt: number;
}

export interface ResultDelivery {
  event: ResultDeliveryEvent | LossEvent;
  queuedAt: number;
  state: 'pending' | 'accepted' | 'rejected' | 'retention_dropped';
}

export function resultDeliveryKey(event: ResultDeliveryEvent): string {
  const { resultKind, resultId, resultVersion, contentState, phase } = event;
  return JSON.stringify([resultKind, resultId, resultVersion, contentState, phase]);
}

export function heldDelivery(store: LocalStore, id: string): ResultDelivery | undefined {
  const value = store.record(CORE_RESULT_DELIVERIES, id);
  return isQueued<ResultDelivery>(value) ? value : undefined;
}

type HeldDeliveries = [id: string, delivery: ResultDelivery][];

/** Oldest first. */
export function pendingDeliveries(store: LocalStore): HeldDeliveries {
  return store.deliveries('pending', Infinity).flatMap(readDelivery);
}

export function readDelivery({ id, value }: StoredValue): HeldDeliveries {
  return isQueued<ResultDelivery>(value) ? [[id, value]] : [];
}

export function heldIntents(store: LocalStore): ResultDeliveryIntent[] {
  return [...store.records(CORE_RESULT_DELIVERY_INTENTS).values()].filter(isQueued<ResultDeliveryIntent>);
}

/** Whether a stored value is an entry of one of the queues. What an event holds was checked when it was made. */
export function isQueued<Entry extends { event: object; queuedAt: number }>(value: unknown): value is Entry {
  const { event, queuedAt } = recordOf(value);
  return isRecord(event) && typeof event.eventId === 'string' && typeof queuedAt === 'number';
}

/** Keeps deliveries for sending. A second event for the same delivery is kept beside the first. */
export function retainResultDeliveries(store: LocalStore, intents: readonly ResultDeliveryIntent[]): void {
  const kept = new Map<string, ResultDelivery>();
  const held = (id: string) => kept.get(id) ?? heldDelivery(store, id);
  for (const { event, queuedAt } of intents) {
    const key = resultDeliveryKey(event);
    const first = held(key);
    if (first?.event.eventId === event.eventId) continue;
    const id = first ? `replay:${event.eventId}` : key;
    if (!held(id)) kept.set(id, { event, queuedAt, state: 'pending' });
  }
  if (kept.size > 0) store.saveRecords(CORE_RESULT_DELIVERIES, valuesOf(kept));
}

/** Moves an account's intents into a store. They are removed only once that holds them. */
export function relayResultDeliveryIntents(from: LocalStore, into: LocalStore, account: string): void {
  const intents = heldIntents(from).filter((intent) => intent.account === account);
  if (intents.length === 0) return;
  retainResultDeliveries(into, intents);
  const moved = intents.map(({ event }) => event.eventId);
  from.saveRecords(CORE_RESULT_DELIVERY_INTENTS, [], moved);
}

/**
 * Gives up deliveries that have waited too long, counts them as lost, and forgets what was settled long ago.
 * Answers whether anything changed.
 */
export function pruneResultDeliveries(store: LocalStore, pending: HeldDeliveries, stamp: CoreStamp): boolean {
  const now = stamp.occurredAtMs;
  const waiting = pending.filter(([, { event }]) => event.kind === 'result_delivery');
  const removed = store.deliveries('settled', now - SETTLED_RETENTION_MS).map(({ id }) => id);
  const changed = new Map<string, ResultDelivery>();
  for (const [id, delivery] of expired(waiting, now)) {
    changed.set(id, { ...delivery, state: 'retention_dropped' });
  }
  if (changed.size === 0) {
    return removed.length > 0 && store.saveRecords(CORE_RESULT_DELIVERIES, [], removed) > 0;
  }
  const { counter, event } = countLosses(store, CORE_RESULT_DELIVERIES, changed.size, stamp);
  changed.set(`loss:${counter.counterId}`, { event, queuedAt: now, state: 'pending' });
  // An old report of the same counter is replaced: removing it as well would take the new one away.
  const outdated = removed.filter((id) => !changed.has(id));
  store.saveRecords(CORE_RESULT_DELIVERIES, valuesOf(changed), outdated, JSON.stringify(counter));
  return true;
}

type Aged = readonly [id: string, entry: { queuedAt: number }];

export function byAge([, one]: Aged, [, other]: Aged): number {
  return one.queuedAt - other.queuedAt;
}

/** The entries to give up, the oldest first: those beyond the number, and those beyond the time, that may wait. */
export function expired<Entry extends Aged>(oldestFirst: readonly Entry[], now: number): Entry[] {
  const excess = oldestFirst.length - MAX_EVENTS;
  return oldestFirst.filter(([, { queuedAt }], index) => index < excess || queuedAt < now - RETENTION_MS);
}

function valuesOf(entries: ReadonlyMap<string, unknown>): StoredValue[] {
  return [...entries].map(([id, value]) => ({ id, value }));
}
