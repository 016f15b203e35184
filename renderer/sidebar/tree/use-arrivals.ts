/** A thread that was started just now slides into the tree, so that the user sees where it went. */
import { useMemo, useState } from 'react';
import type { ThreadEntry } from '../threads/thread-entries.ts';

/** One that is older was only synced late. */
const ARRIVAL_WINDOW_MS = 10_000;
const ARRIVAL_MS = 1500;

type Listed = readonly Pick<ThreadEntry, 'id' | 'startedAt'>[];

export interface Arrivals {
  /** Absent before the first list, whose threads were there already. */
  listed?: Listed;
  marks: readonly { id: string; until: number }[];
}

const NONE: readonly string[] = [];

export function useArrivals(entries: Listed): readonly string[] {
  const [last] = useState<{ arrivals: Arrivals }>(() => ({ arrivals: { marks: [] } }));
  const { marks } = useMemo(() => {
    last.arrivals = withArrivals(last.arrivals, entries, Date.now());
    return last.arrivals;
  }, [last, entries]);
  const running = marks.filter(({ until }) => until > Date.now());
  return running.length > 0 ? running.map(({ id }) => id) : NONE;
}

export function withArrivals({ listed, marks }: Arrivals, entries: Listed, now: number): Arrivals {
  const recent = entries.filter(({ startedAt }) => Math.abs(startedAt - now) < ARRIVAL_WINDOW_MS);
  const arrived = listed ? recent.filter(({ id }) => !listed.some((known) => known.id === id)) : [];
  return {
    listed: entries,
    marks: [
      ...marks.filter(({ until }) => until > now),
      ...arrived.map(({ id }) => ({ id, until: now + ARRIVAL_MS })),
    ],
  };
}

export function revealArrival(row: HTMLElement | null) {
  row?.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
}
