import type { LocalStore, StoredValue } from '../stores/local-store.ts';
import { CORE_USAGE_EVENTS, CORE_USAGE_REJECTED } from './drain.ts';
import { lossCounterOf } from './loss-counter.ts';
import { CORE_RESULT_DELIVERIES, heldDelivery, readDelivery } from './result-deliveries.ts';

const EVERY = -1;

/**
 * Moves what was observed elsewhere into the account's own store, or the next of it, and answers whether there was any.
 * What came over and wasn't removed when the process ended comes again, and is known by its ids.
 */
export function adoptCoreUsage(from: LocalStore, into: LocalStore, most = EVERY): boolean {
  const taken = [CORE_USAGE_EVENTS, CORE_USAGE_REJECTED, CORE_RESULT_DELIVERIES].map((kind) => {
    const rows = from.recordsAfter(kind, '', most);
    if (rows.length === 0) return false;
    const adopted = kind === CORE_RESULT_DELIVERIES ? deliveriesFor(into, rows) : missing(into, kind, rows);
    into.saveRecords(kind, adopted, [], joinedCounter(from, into, kind));
    from.saveRecords(
      kind,
      [],
      rows.map(({ id }) => id),
    );
    return true;
  });
  return taken.includes(true);
}

function missing(into: LocalStore, kind: string, rows: StoredValue[]): StoredValue[] {
  return rows.filter(({ id }) => into.record(kind, id) === undefined);
}

function deliveriesFor(into: LocalStore, rows: StoredValue[]): StoredValue[] {
  return rows.flatMap(readDelivery).flatMap(([id, value]) => {
    const held = heldDelivery(into, id);
    if (!held) return [{ id, value }];
    if (held.event.eventId !== value.event.eventId) return [{ id: `replay:${value.event.eventId}`, value }];
    return held.state === 'pending' && value.state !== 'pending' ? [{ id, value }] : [];
  });
}

/** Where both stores count under one id, the higher count is right. Of two ids the account's own goes on. */
function joinedCounter(from: LocalStore, into: LocalStore, kind: string): string | undefined {
  const own = lossCounterOf(into, kind);
  const other = lossCounterOf(from, kind);
  const isAhead = own && other && own.counterId === other.counterId && other.total > own.total;
  const counter = isAhead ? other : (own ?? other);
  return counter && JSON.stringify(counter);
}
