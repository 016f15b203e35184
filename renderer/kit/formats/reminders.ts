/** When a to-do reminds: so long before it is due, or at a moment of its own. */
import { instantOf } from '../../../main/base/values/instants.ts';
import type { LibraryTodo, TodoPatch } from '../../../main/library/todos/todo.ts';
import { t } from '../translator.ts';
import { monthDayClock } from './date-fields.ts';
import { dateOf } from './due-day.ts';

/** When the day of a to-do without a time is taken to begin. */
export const ALL_DAY_HOUR = 9;

export interface ReminderLead {
  key: string;
  label: string;
  days: number;
  minutes: number;
}

export const REMINDER_LEADS: readonly ReminderLead[] = [
  { key: 'at', label: t('todos.lead.at'), days: 0, minutes: 0 },
  { key: 'hour', label: t('todos.lead.hour'), days: 0, minutes: 60 },
  { key: 'day', label: t('todos.lead.day'), days: 1, minutes: 0 },
  { key: 'week', label: t('todos.lead.week'), days: 7, minutes: 0 },
];

/** The moment that reminders count back from. */
export function anchorOf(day: string, time = ''): Date | undefined {
  const date = dateOf(day);
  if (!date) return undefined;
  const [, hour = ALL_DAY_HOUR, minute = 0] = /^([01]\d|2[0-3]):([0-5]\d)$/.exec(time) ?? [];
  date.setHours(Number(hour), Number(minute));
  return date;
}

/** Counted on the calendar, so that "1 day before" is the same time of the day before, whatever the clocks do. */
export function remindAtFor(day: string, time: string | undefined, lead: ReminderLead): string | undefined {
  const anchor = anchorOf(day, time);
  if (!anchor) return undefined;
  const date = anchor.getDate() - lead.days;
  const minute = anchor.getMinutes() - lead.minutes;
  return new Date(anchor.getFullYear(), anchor.getMonth(), date, anchor.getHours(), minute).toISOString();
}

export function leadOf(day: string, time: string | undefined, remindAt: string): ReminderLead | undefined {
  const reminder = instantOf(remindAt);
  if (reminder === undefined) return undefined;
  return REMINDER_LEADS.find((lead) => instantOf(remindAtFor(day, time, lead)) === reminder);
}

export function remindValue(day?: string, time?: string, remindAt?: string): string | undefined {
  const reminder = instantOf(remindAt);
  if (remindAt === undefined || reminder === undefined) return undefined;
  const lead = day ? leadOf(day, time, remindAt) : undefined;
  return lead ? lead.label : monthDayClock(reminder);
}

/** What changes with the day: a reminder that counts back from it moves along, one of its own stays. */
export function dueChange(
  { due, dueTime, remindAt }: Pick<LibraryTodo, 'due' | 'dueTime' | 'remindAt'>,
  day: string | null,
): Pick<TodoPatch, 'due' | 'dueTime' | 'remindAt'> {
  if (day === null) return { due: null, dueTime: null, remindAt: null };
  const lead = due && remindAt ? leadOf(due, dueTime, remindAt) : undefined;
  return lead ? { due: day, remindAt: remindAtFor(day, dueTime, lead) } : { due: day };
}
