/** When a to-do was ticked off. Its `updatedAt` moves with every later edit, so the moment is kept apart. */
import { instantOf, isoTime } from '../../base/values/instants.ts';
import { listOf, recordOf, type StoredRecord } from '../../base/values/stored-values.ts';

/** An ISO time in UTC with milliseconds; none when the row has no time that reads. */
export function completedAt({
  updatedAt,
  metadata,
}: {
  updatedAt?: unknown;
  metadata?: unknown;
}): string | undefined {
  const ticks = listOf(recordOf(metadata).lifecycle)
    .map(recordOf)
    .flatMap(({ event, at }) => (event === 'checked' ? (instantOf(at) ?? []) : []));
  const instant = ticks.at(-1) ?? instantOf(updatedAt);
  return instant === undefined ? undefined : isoTime(instant);
}

export function withChecked(metadata: unknown, at: Date | string): StoredRecord {
  const known = recordOf(metadata);
  const tick = { event: 'checked', at: typeof at === 'string' ? at : at.toISOString() };
  return { ...known, lifecycle: [...listOf(known.lifecycle), tick] };
}
