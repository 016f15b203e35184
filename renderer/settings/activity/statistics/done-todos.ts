import { instantOf } from '../../../../main/base/values/instants.ts';
import type { LibraryTodo } from '../../../../main/library/todos/todo.ts';
import { startOfWeek } from './days.ts';

export interface DoneTodo {
  type: string;
  state: string;
  completedAt: Date;
}

/** What counts of a to-do, which may still be open; none for a row that doesn't say what it is, or since when. */
export function doneTodoOf({
  type,
  state,
  completedAt,
  updatedAt,
}: Pick<LibraryTodo, 'type' | 'state' | 'completedAt' | 'updatedAt'>): DoneTodo[] {
  const completed = instantOf(completedAt ?? updatedAt);
  if (!type || !state || completed === undefined) return [];
  return [{ type, state, completedAt: new Date(completed) }];
}

export function countDoneThisWeek(todos: readonly DoneTodo[], nowMs: number): number {
  const monday = startOfWeek(new Date(nowMs));
  return todos.filter(
    ({ type, state, completedAt }) => type === 'todo' && state === 'done' && completedAt >= monday,
  ).length;
}
