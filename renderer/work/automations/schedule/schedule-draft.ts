/** A schedule as it is edited, and the way between that and what the back end keeps. */
import {
  AUTOMATION_TRIGGER,
  type AutomationTask,
  type AutomationTiming,
} from '../../../../main/agents/automations/automation.ts';
import { isKnownZone, isPast, isReadable, nextWholeHour, type WallClock, wallClock } from './wall-clock.ts';

export const WEEKDAYS = ['mon', 'tue', 'wed', 'thu', 'fri', 'sat', 'sun'] as const;
export type Weekday = (typeof WEEKDAYS)[number];

/** "custom" was set elsewhere, in a form that can't be read here. */
export type Repeat = 'after-session' | 'once' | 'daily' | 'weekly' | 'monthly' | 'custom';

/** What the repeat doesn't use keeps its value, so that going back to another repeat finds it again. */
export interface ScheduleDraft extends WallClock {
  repeat: Repeat;
  weekday: Weekday;
  day: number;
}

export type Schedule = Pick<AutomationTask, 'trigger' | 'recurrence' | 'scheduledAt' | 'timezone'>;

export function nextHourDraft(zone: string, now = Date.now()): ScheduleDraft {
  return { repeat: 'once', ...nextWholeHour(now, isKnownZone(zone) ? zone : 'UTC'), weekday: 'mon', day: 1 };
}

export function scheduleStart(task: Schedule, now = Date.now()): ScheduleDraft {
  return draftOf(task, nextHourDraft(task.timezone, now));
}

export function draftOf(task: Schedule, fallback: ScheduleDraft): ScheduleDraft {
  return { ...fallback, ...(fieldsOf(task) ?? { repeat: 'custom' }) };
}

/** A weekday by its name, also by one that is written out: "Friday". */
export function weekdayOf(word: string): Weekday | undefined {
  return WEEKDAYS.find((weekday) => weekday === word.slice(0, 3).toLowerCase());
}

export function timingOf({ repeat, date, time, weekday, day }: ScheduleDraft): AutomationTiming | undefined {
  switch (repeat) {
    case 'after-session':
      return { trigger: AUTOMATION_TRIGGER };
    case 'once':
      return { at: `${date}T${time}:00` };
    case 'daily':
      return { recurrence: `daily:${time}` };
    case 'weekly':
      return { recurrence: `weekly:${weekday}:${time}` };
    case 'monthly':
      return { recurrence: `monthly:${day}:${time}` };
    case 'custom':
      return undefined;
  }
}

export function timingChanged(draft: ScheduleDraft, start: ScheduleDraft, isNew: boolean): boolean {
  return isNew || JSON.stringify(timingOf(draft)) !== JSON.stringify(timingOf(start));
}

/** A schedule from elsewhere may hold a time or a day that doesn't exist: it is shown, but never saved again. */
export function isPossible({ repeat, time, day }: ScheduleDraft): boolean {
  return /^([01]\d|2[0-3]):[0-5]\d$/.test(time) && (repeat !== 'monthly' || (day >= 1 && day <= 31));
}

/** A time that has passed since it was saved is nobody's mistake. */
export function isPastTiming(
  draft: ScheduleDraft,
  start: ScheduleDraft,
  zone: string,
  existing: boolean,
  now = Date.now(),
): boolean {
  return draft.repeat === 'once' && timingChanged(draft, start, !existing) && isPast(draft, zone, now);
}

function fieldsOf({
  trigger,
  recurrence,
  scheduledAt,
  timezone,
}: Schedule): Partial<ScheduleDraft> | undefined {
  if (trigger) return { repeat: 'after-session' };
  if (!isKnownZone(timezone)) return undefined;
  if (recurrence === null && scheduledAt && isReadable(scheduledAt, timezone))
    return { repeat: 'once', ...wallClock(Date.parse(scheduledAt), timezone) };

  const [, word, day, time] =
    /^(?:daily|weekly:(\w{3,})|monthly:(\d{1,2})):(\d\d:\d\d)$/.exec(recurrence ?? '') ?? [];
  if (!time) return undefined;
  if (day) return { repeat: 'monthly', day: Number(day), time };
  if (!word) return { repeat: 'daily', time };
  const weekday = weekdayOf(word);
  return weekday && { repeat: 'weekly', weekday, time };
}
