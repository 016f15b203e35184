/*
 * Turns a summary into the finished texts that `recapSvg` sets, and names the file they are saved
 * under. Translating and formatting end here; the days alone pass through as they are, for the
 * ring.
 */
import { t } from '../../../kit/translator.ts';
import type { ActivitySummary } from '../statistics/summary.ts';
import { formatHours, highlightOf, shortDate } from '../statistics/texts.ts';
import type { RecapContent } from './recap-svg.ts';

export function recapContent(summary: ActivitySummary, today: number): RecapContent {
  const { recent, lifetimeDays, lifetime, firstDay, runSince } = summary;
  // The period starts at the first entry of `recent.days`. Without any, both ends are today.
  const [from, to] = [shortDate(recent.days[0]?.date ?? today), shortDate(today)];
  return {
    period: `${from} – ${to}`.toUpperCase(),
    centerValue: String(lifetimeDays),
    centerCaption: t('activity.share.caption', { count: lifetimeDays, date: shortDate(firstDay ?? today) }),
    // A milestone is between Noriva and the user.
    highlight: highlightOf({ runSince }),
    stats: [
      { value: String(lifetime.ideas), label: t('activity.share.ideas') },
      { value: String(lifetime.handed), label: t('activity.share.handed') },
      { value: formatHours(lifetime.recordedMs), label: t('activity.share.conversations') },
    ],
    days: recent.days,
    tagline: t('activity.share.tagline'),
  };
}

/** The day that the picture ends on, as its file is called: noriva-2025-03-05.png. */
export function recapFileName(today: number): string {
  // Read in local time, so the name carries the user's own day; a UTC date could be a day off
  // around midnight. Months count from 0, hence the 1 added.
  const date = new Date(today);
  const parts = [date.getMonth() + 1, date.getDate()].map((part) => String(part).padStart(2, '0'));
  return `noriva-${date.getFullYear()}-${parts.join('-')}.png`;
}
