import type { LocalStore } from '../stores/local-store.ts';
import { CORE_USAGE_EVENTS, CORE_USAGE_REJECTED } from './drain.ts';
import { lossCounterOf } from './loss-counter.ts';
import { CORE_RESULT_DELIVERIES, heldDeliveries, heldDelivery } from './result-deliveries.ts';

/** Takes what was observed before the account was known into the account's own store. */
export function adoptCoreUsage(from: LocalStore, into: LocalStore): void {
  into.saveRecords(
    CORE_USAGE_EVENTS,
    missing(from, into, CORE_USAGE_EVENTS),
    [],
    joinedCounter(from, into, CORE_USAGE_EVENTS),
  );
  into.saveRecords(CORE_USAGE_REJECTED, missing(from, into, CORE_USAGE_REJECTED));
  const deliveries = heldDeliveries(from).flatMap(([id, value]) => {
    const held = heldDelivery(into, id);
    if (!held) return [{ id, value }];
    if (held.event.eventId !== value.event.eventId) return [{ id: `replay:${value.event.eventId}`, value }];
    return held.state === 'pending' && value.state !== 'pending' ? [{ id, value }] : [];
  });
  into.saveRecords(CORE_RESULT_DELIVERIES, deliveries, [], joinedCounter(from, into, CORE_RESULT_DELIVERIES));
}

function missing(from: LocalStore, into: LocalStore, kind: string) {
  const held = into.records(kind);
  return [...from.records(kind)].filter(([id]) => !held.has(id)).map(([id, value]) => ({ id, value }));
}

/** Where both stores count under one id, the higher count is right. Of two ids the account's own goes on. */
function joinedCounter(from: LocalStore, into: LocalStore, kind: string): string | undefined {
  const own = lossCounterOf(into, kind);
  const other = lossCounterOf(from, kind);
  const isAhead = own && other && own.counterId === other.counterId && other.total > own.total;
  const counter = isAhead ? other : (own ?? other);
  return counter && JSON.stringify(counter);
}
