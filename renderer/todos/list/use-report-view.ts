import { useEffect, useRef } from 'react';
import type { InboxSortMode } from '../../../main/library/settings/todo-settings.ts';
import { useProductReporter } from '../../kit/data/product-reporter.ts';
import { isOpenTodo } from '../../kit/todos/done-window.ts';
import { overdue } from '../model/due.ts';
import type { TodoList } from './use-todo-list.ts';

/** Tells once for each visit how many to-dos there are, and in which order they are looked at. */
export function useReportView(isReady: boolean, { all, isGrouped, today }: TodoList, sort: InboxSortMode) {
  const report = useProductReporter();
  const isTold = useRef(false);
  useEffect(() => {
    if (!isReady || isTold.current) return;
    isTold.current = true;
    const open = all.filter(isOpenTodo);
    report({
      event: 'inbox.list_viewed',
      properties: {
        surface: 'desktop',
        entry: 'other',
        view: 'list',
        sort,
        grouped: isGrouped,
        open_bucket: itemsBucket(open.length),
        overdue_bucket: itemsBucket(open.filter((row) => overdue(row, today)).length),
      },
    });
  }, [isReady, report, all, isGrouped, today, sort]);
}

function itemsBucket(count: number) {
  if (count === 0) return '0';
  if (count < 10) return '1_9';
  if (count < 50) return '10_49';
  return count < 200 ? '50_199' : 'gte_200';
}
