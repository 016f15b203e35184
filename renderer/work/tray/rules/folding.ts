/** Rows that left a list stay drawn at their places for a moment, so that they can fold away. */
import { entryKey, type TrayEntry } from './tray-entries.ts';

export interface Leaving {
  entry: TrayEntry;
  index: number;
  until: number;
}

export interface DrawnEntry {
  entry: TrayEntry;
  leaving: boolean;
}

export const FOLD_MS = 250;

/** Who leaves once the list has changed: those that still do and haven't come back, and those that went now. */
export function leavingAfter(
  leaving: readonly Leaving[],
  before: readonly TrayEntry[],
  shown: readonly TrayEntry[],
  now: number,
): Leaving[] {
  const keys = new Set(shown.map(entryKey));
  const candidates = [...leaving, ...before.map((entry, index) => ({ entry, index, until: now + FOLD_MS }))];
  return candidates.filter(({ entry, until }) => until > now && !keys.has(entryKey(entry)));
}

export function withLeaving(shown: readonly TrayEntry[], leaving: readonly Leaving[]): DrawnEntry[] {
  const drawn = shown.map((entry) => ({ entry, leaving: false }));
  for (const { entry, index } of leaving) drawn.splice(index, 0, { entry, leaving: true });
  return drawn;
}
