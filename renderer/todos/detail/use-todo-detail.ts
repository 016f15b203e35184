import { useEffect, useMemo } from 'react';
import type { LibraryTodo, TodoDetail } from '../../../main/library/todos/todo.ts';
import { todoReason } from '../../../main/shell/attention/asking.ts';
import { useApi } from '../../kit/api.tsx';
import { useAsync } from '../../kit/data/use-cached.ts';

/** What is known of a to-do: until its detail has been read, only what the list says. */
export function useTodoDetail(todo: LibraryTodo) {
  const { library } = useApi();
  const read = useAsync(() => library.getTodo(todo.id), `todo:${todo.id}`, ['todos']);
  const listed = useMemo(() => fromRow(todo), [todo]);

  // Whoever looks at it sees that nobody knows how its last run ended.
  const isUnverified = todoReason(todo) === 'unverified';
  useEffect(() => {
    if (isUnverified) library.markTodoSeen(todo.id).catch(() => {});
  }, [library, todo.id, isUnverified]);

  return {
    detail: read.data ?? listed,
    isRead: read.data !== undefined,
    /** There is nothing to show in its place. */
    failure: read.status === 'error' ? { message: read.message, onRetry: read.reload } : undefined,
  };
}

function fromRow(item: LibraryTodo): TodoDetail {
  const { sourceSessionId, sourceTitle: title } = item;
  return sourceSessionId ? { item, source: { sessionId: sourceSessionId, title, excerpt: [] } } : { item };
}
