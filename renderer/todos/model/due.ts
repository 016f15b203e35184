/** When a to-do is pressing. */
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import { dayOf, daysApart } from '../../kit/formats/due-day.ts';

const DUE_SOON_DAYS = 7;

/** Whether something is due soon or overdue, for however long. */
export function dueSoon(due: string | undefined, today: Date): boolean {
  const ahead = due === undefined ? undefined : daysApart(due, today);
  return ahead !== undefined && ahead <= DUE_SOON_DAYS;
}

export function overdue({ due, state }: Pick<LibraryTodo, 'due' | 'state'>, now: Date): boolean {
  return due !== undefined && due < dayOf(now) && state !== 'done';
}
