/**
 * Observations that wait too long are dropped, and the back end is told how many. The count only rises, so that
 * a report which comes twice, or never, does no harm.
 */
import { randomUUID } from 'node:crypto';
import { isUuid } from '../../base/identifiers.ts';
import { jsonOf } from '../../base/values/json.ts';
import { recordOf } from '../../base/values/stored-values.ts';
import type { LocalStore } from '../stores/local-store.ts';
import type { CoreUsagePlatform } from './page-records.ts';

export interface LossCounter {
  counterId: string;
  total: number;
}

/** The core's own clocks, and the platform that its events name. */
export interface CoreStamp {
  platform: CoreUsagePlatform;
  clockId: string;
  occurredAtMs: number;
  monotonicMs: number;
}

export interface LossEvent extends CoreStamp {
  kind: 'loss';
  eventId: string;
  counterId: string;
  /** Everything lost under this counter so far. */
  lostTotal: number;
  source: 'desktop';
  reason: 'retention';
}

/** The counter as it is kept: the mark of the kind whose losses it counts. */
function coreUsageLossCounter(mark: string): LossCounter {
  const { counterId, total } = recordOf(jsonOf(mark));
  const isTotal = typeof total === 'number' && Number.isSafeInteger(total) && total >= 0;
  if (!isUuid(counterId) || !isTotal) throw new Error('Invalid core usage loss counter.');
  return { counterId, total };
}

export function lossCounterOf(store: LocalStore, kind: string): LossCounter | undefined {
  const mark = store.marks().get(kind);
  return mark === undefined ? undefined : coreUsageLossCounter(mark);
}

/** The kind's counter with some more losses, and the event that reports it. */
export function countLosses(store: LocalStore, kind: string, lost: number, stamp: CoreStamp) {
  const { counterId, total } = lossCounterOf(store, kind) ?? { counterId: randomUUID(), total: 0 };
  const counter: LossCounter = { counterId, total: total + lost };
  const event: LossEvent = {
    kind: 'loss',
    eventId: randomUUID(),
    counterId,
    lostTotal: counter.total,
    source: 'desktop',
    reason: 'retention',
    ...stamp,
  };
  return { counter, event };
}
