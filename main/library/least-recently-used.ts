import { compareTexts } from '../base/values/text.ts';

/** The ids that must go for so many to be left. Those in use stay and take up room. */
export function leastRecentlyUsed(
  records: ReadonlyMap<string, { used: string }>,
  inUse: ReadonlySet<string>,
  limit: number,
): string[] {
  const others = [...records].filter(([id]) => !inUse.has(id));
  const room = limit - (records.size - others.length);
  return others
    .sort(([, one], [, other]) => compareTexts(other.used, one.used))
    .slice(Math.max(0, room))
    .map(([id]) => id);
}
