/*
 * Turns the numbers and dates of the activity summary into translated text. Durations are rounded
 * before a wording is chosen, and the highlight prefers a moment to a run.
 */
import { monthDay } from '../../../kit/formats/date-fields.ts';
import { t } from '../../../kit/translator.ts';
import type { ActivitySummary } from './summary.ts';

const MINUTE_MS = 60_000;
const HOUR_MS = 3_600_000;

export const shortDate = monthDay;

/** A length in words. Nothing is one too here: "0 min". */
export function formatDuration(ms: number): string {
  // Rounding first carries over cleanly: 59.6 minutes become 60 and read as 1 hour 0 minutes,
  // while 20 seconds become 0 and read as under a minute.
  const minutes = Math.round(ms / MINUTE_MS);
  if (ms > 0 && minutes === 0) return t('activity.duration-under-minute');
  if (minutes < 60) return t('activity.duration-minutes', { minutes });
  return t('activity.duration', { hours: Math.floor(minutes / 60), minutes: minutes % 60 });
}

export function formatHours(ms: number): string {
  // Short lengths keep their minutes; from an hour on, 90 minutes round to 2 hours.
  if (ms > 0 && ms < HOUR_MS) return formatDuration(ms);
  return t('activity.duration-hours', { hours: Math.round(ms / HOUR_MS) });
}

/** The one thing that is worth saying today; often there is none. */
export function highlightOf({ moment, runSince }: Pick<ActivitySummary, 'moment' | 'runSince'>): string {
  if (moment?.kind === 'milestone') return t('activity.hero.milestone', { count: moment.days });
  if (moment) return t('activity.hero.fullest');
  return runSince ? t('activity.hero.run', { date: shortDate(runSince) }) : '';
}
