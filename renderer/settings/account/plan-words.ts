import type { Meter } from '../../../main/library/settings/plan-summary.ts';
import { monthDay } from '../../kit/formats/date-fields.ts';
import { calendarDaysBetween } from '../../kit/formats/time.ts';
import { t } from '../../kit/translator.ts';

export function meterText({ used, limit }: Meter, unit: 'chats' | 'min'): string {
  return limit === null ? t('settings.plan.unlimited') : t(`settings.plan.meter-${unit}`, { used, limit });
}

/** How full a meter is, in whole percent; nothing where nothing limits it. */
export function meterShare({ used, limit }: Meter): number | undefined {
  if (limit === null || limit <= 0) return undefined;
  return Math.min(100, Math.round((used / limit) * 100));
}

/** In how many days, and on which, the counting begins anew. */
export function resetLine(periodEnd: string | undefined, now: Date): string | undefined {
  const end = new Date(periodEnd ?? '');
  if (Number.isNaN(end.getTime())) return undefined;
  const days = t('settings.plan.days', { count: Math.max(0, calendarDaysBetween(now, end)) });
  return `${days} · ${monthDay(end)}`;
}
