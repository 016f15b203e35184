/** How far back the list of to-dos shows what is done. */
import { instantOf } from '../../../main/base/values/instants.ts';
import type { LibraryTodo, TodoState } from '../../../main/library/todos/todo.ts';
import { t } from '../translator.ts';

export const OPEN_STATES: readonly TodoState[] = ['open', 'working', 'waiting'];

/** A later word of the back end isn't open. */
export function isOpenTodo({ state = 'open' }: Pick<LibraryTodo, 'state'>): boolean {
  return state === 'open' || state === 'working' || state === 'waiting';
}

export const DONE_WINDOWS = [
  { value: 'today', label: t('todos.done-window.today') },
  { value: 'week', label: t('todos.done-window.week') },
  { value: 'all', label: t('todos.done-window.all') },
] as const;

export type DoneWindow = (typeof DONE_WINDOWS)[number]['value'];

export const DEFAULT_DONE_WINDOW: DoneWindow = 'week';

/** Today and the six days before it make a week. One that doesn't say when it was done is always shown. */
export function doneWithin(
  { completedAt, updatedAt }: Pick<LibraryTodo, 'completedAt' | 'updatedAt'>,
  window: DoneWindow,
  now: Date,
): boolean {
  const done = instantOf(completedAt ?? updatedAt);
  if (window === 'all' || done === undefined) return true;
  const daysBefore = window === 'week' ? 6 : 0;
  return done >= new Date(now.getFullYear(), now.getMonth(), now.getDate() - daysBefore).getTime();
}
