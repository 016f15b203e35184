/** When a to-do is pressing. */
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import { dayOf, daysApart } from '../../kit/formats/due-day.ts';

const SOON_DAYS = 7;

/** Also what is long overdue. */
export function isDueSoon(due: string | undefined, today: Date): boolean {
  const ahead = due === undefined ? undefined : daysApart(due, today);
  return ahead !== undefined && ahead <= SOON_DAYS;
}

export function isOverdue({ due, state }: Pick<LibraryTodo, 'due' | 'state'>, now: Date): boolean {
  return due !== undefined && due < dayOf(now) && state !== 'done';
}
