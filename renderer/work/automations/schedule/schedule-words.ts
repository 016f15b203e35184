import { dayOfWeek, longWeekday, plainClock } from '../../../kit/formats/date-fields.ts';
import { language, t } from '../../../kit/translator.ts';
import { type Repeat, type Schedule, WEEKDAYS, weekdayOf } from './schedule-draft.ts';
import { isReadable } from './wall-clock.ts';

export const PAST_TIME = t('automations.past-time');

export const REPEATS: readonly { value: Repeat; label: string }[] = [
  { value: 'after-session', label: t('automations.schedule.after-session') },
  { value: 'once', label: t('automations.repeats.once') },
  { value: 'daily', label: t('automations.repeats.daily') },
  { value: 'weekly', label: t('automations.repeats.weekly') },
  { value: 'monthly', label: t('automations.repeats.monthly') },
];

export function describeSchedule({ trigger, recurrence, scheduledAt, timezone }: Schedule): string {
  if (trigger) return t('automations.schedule.after-session');
  const dateTime = recurrence === null && scheduledAt ? dayAndTime(scheduledAt, timezone) : undefined;
  if (dateTime) return t('automations.schedule.once', { dateTime });
  return describePreset(recurrence ?? '') ?? t('automations.schedule.custom');
}

export function describePreset(recurrence: string): string | undefined {
  const [, word, digits, hour, minute] =
    /^(?:daily|weekly:(\w+)|monthly:(\d+)):(\d\d):(\d\d)$/.exec(recurrence) ?? [];
  const time = hour && minute && clock(hour, minute);
  if (!time) return undefined;
  if (digits) {
    const day = Number(digits);
    return day >= 1 && day <= 31 ? t('automations.schedule.monthly', { day: ordinal(day), time }) : undefined;
  }
  if (!word) return t('automations.schedule.daily', { time });
  const weekday = weekdayOf(word);
  return (
    weekday && t('automations.schedule.weekly', { weekday: weekdayName(WEEKDAYS.indexOf(weekday)), time })
  );
}

/** "Mon, Jan 6 · 9:00 AM"; nothing for a time or a zone that can't be read. */
export function describeWhen(instant: string, zone: string): string | undefined {
  return dayAndTime(instant, zone)?.replace(/, (?=\d{1,2}:\d\d)/, ' · ');
}

export function clock(hour: string, minute: string): string | undefined {
  if (Number(hour) > 23 || Number(minute) > 59) return undefined;
  return plainClock(new Date(2024, 0, 1, Number(hour), Number(minute)));
}

/** From 0 for a Monday. */
export function weekdayName(index: number): string {
  return longWeekday(dayOfWeek(index + 1));
}

export function ordinal(day: number): string {
  const category = new Intl.PluralRules(language, { type: 'ordinal' }).select(day);
  const form = category === 'one' || category === 'two' || category === 'few' ? category : 'other';
  return t(`automations.schedule.ordinal.${form}`, { day });
}

function dayAndTime(instant: string, timeZone: string): string | undefined {
  if (!isReadable(instant, timeZone)) return undefined;
  return new Date(instant).toLocaleString(language, {
    timeZone,
    weekday: 'short',
    month: 'short',
    day: 'numeric',
    hour: 'numeric',
    minute: '2-digit',
  });
}
