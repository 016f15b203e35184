import type { Translate } from '../../catalogs/translator.ts';

/** When a pause of meeting notes ends, which is today or tomorrow. */
export function pausedUntilText(
  until: number,
  now: number,
  t: Translate,
  clock: (end: Date) => string,
): string {
  const end = new Date(until);
  const time = clock(end);
  return end.toDateString() === new Date(now).toDateString() ? time : t('time.tomorrow-at', { time });
}
