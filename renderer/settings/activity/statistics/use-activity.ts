import { useEffect, useMemo } from 'react';
import type { DayStats } from '../../../../main/library/records/day-stats.ts';
import { useApi } from '../../../kit/api.tsx';
import { useTodoRows } from '../../../kit/data/library-lists.ts';
import { useAsync } from '../../../kit/data/use-cached.ts';
import { useToday } from '../../../kit/page/use-today.ts';
import { startOfDay } from './days.ts';
import { type DoneTodo, doneTodoOf } from './done-todos.ts';
import { type ActivitySummary, summarizeActivity } from './summary.ts';

/**
 * One shared array, so waiting for the rows doesn't hand out a new reference on each render.
 */
const NONE: readonly DoneTodo[] = [];

/** What was recorded on each day; absent until it is known. */
export function useActivityStats(): DayStats | undefined {
  const { library, dictation } = useApi();
  const { data, reload } = useAsync(() => library.activityDays(), 'activity:days', ['sessions']);
  // Loads the days again when the dictation history changes; what onChange returns serves as the
  // effect's cleanup.
  useEffect(() => dictation.history.onChange(reload), [dictation, reload]);
  return useMemo(() => data && new Map(data), [data]);
}

export function useActivity(): { stats: DayStats; summary: ActivitySummary; today: number } | undefined {
  const stats = useActivityStats();
  const today = useStartOfToday();
  return useMemo(() => stats && { stats, summary: summarizeActivity(stats, today), today }, [stats, today]);
}

export function useDoneTodos(): readonly DoneTodo[] {
  const { data } = useTodoRows();
  return useMemo(() => data?.filter(({ state }) => state === 'done').flatMap(doneTodoOf) ?? NONE, [data]);
}

/** When it began. */
export function useStartOfToday(): number {
  // A number compares by value, so it can be a memo dependency where a new Date could not.
  return startOfDay(useToday()).getTime();
}
