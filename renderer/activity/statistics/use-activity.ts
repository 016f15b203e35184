import { useEffect, useMemo, useState } from 'react';
import { useApi } from '../../kit/api.tsx';
import { useAsync } from '../../kit/data/use-cached.ts';
import { type DayStats, dayStatsOf } from './day-stats.ts';
import { addDays, startOfToday } from './days.ts';
import { type DoneTodo, doneTodoOf } from './done-todos.ts';
import { type ActivitySummary, summarizeActivity } from './summary.ts';

/** A timer may come a little early. */
const PAST_MIDNIGHT_MS = 1000;

const NONE: readonly DoneTodo[] = [];

/** Absent until it is known. Recordings count also when their sound is gone. */
export function useActivityStats(): DayStats | undefined {
  const { library, dictation } = useApi();
  const { data, reload } = useAsync(
    () => library.activityCaptures({ includeRemoved: true }),
    'activity:true',
    ['sessions'],
  );
  useEffect(() => dictation.history.onChange(reload), [dictation, reload]);
  return useMemo(() => data && dayStatsOf(data), [data]);
}

export function useActivity(): { stats: DayStats; summary: ActivitySummary; today: number } | undefined {
  const stats = useActivityStats();
  const today = useToday();
  return useMemo(() => stats && { stats, summary: summarizeActivity(stats, today), today }, [stats, today]);
}

export function useDoneTodos(): readonly DoneTodo[] {
  const { library } = useApi();
  const { data } = useAsync(() => library.listTodos(['done']), 'activity:todos-done', ['todos']);
  return useMemo(() => data?.flatMap(doneTodoOf) ?? NONE, [data]);
}

/** Midnight of today. A computer that slept through a midnight is noticed when somebody comes back to it. */
export function useToday(): number {
  const [today, setToday] = useState(startOfToday);
  useEffect(() => {
    const look = () => setToday(startOfToday());
    const midnight = addDays(new Date(today), 1).getTime();
    const timer = setTimeout(look, Math.max(0, midnight - Date.now()) + PAST_MIDNIGHT_MS);
    window.addEventListener('focus', look);
    document.addEventListener('visibilitychange', look);
    return () => {
      clearTimeout(timer);
      window.removeEventListener('focus', look);
      document.removeEventListener('visibilitychange', look);
    };
  }, [today]);
  return today;
}
