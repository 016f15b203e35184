import { useEffect, useMemo } from 'react';
import { useApi } from '../../../kit/api.tsx';
import { useActivityCaptures } from '../../../kit/data/library-lists.ts';
import { useAsync } from '../../../kit/data/use-cached.ts';
import { useToday } from '../../../kit/page/use-today.ts';
import { type DayStats, dayStatsOf } from './day-stats.ts';
import { startOfDay } from './days.ts';
import { type DoneTodo, doneTodoOf } from './done-todos.ts';
import { type ActivitySummary, summarizeActivity } from './summary.ts';

const NONE: readonly DoneTodo[] = [];

/** What was recorded on each day; absent until it is known. */
export function useActivityStats(): DayStats | undefined {
  const { dictation } = useApi();
  const { data, reload } = useActivityCaptures();
  useEffect(() => dictation.history.onChange(reload), [dictation, reload]);
  return useMemo(() => data && dayStatsOf(data), [data]);
}

export function useActivity(): { stats: DayStats; summary: ActivitySummary; today: number } | undefined {
  const stats = useActivityStats();
  const today = useStartOfToday();
  return useMemo(() => stats && { stats, summary: summarizeActivity(stats, today), today }, [stats, today]);
}

export function useDoneTodos(): readonly DoneTodo[] {
  const { library } = useApi();
  const { data } = useAsync(() => library.listTodos(['done']), 'activity:todos-done', ['todos']);
  return useMemo(() => data?.flatMap(doneTodoOf) ?? NONE, [data]);
}

/** When it began. */
export function useStartOfToday(): number {
  return startOfDay(useToday()).getTime();
}
