/** Times as the menu says them. */
import type { AppLanguage } from '../../../catalogs/languages.ts';
import type { Translate } from '../../../catalogs/translator.ts';

/** As a running clock shows it: 0:07, 12:30, 1:05:09. Both moments in milliseconds. */
export function elapsed(start: number, now: number): string {
  const seconds = Math.max(0, Math.floor((now - start) / 1000));
  const minutes = Math.floor(seconds / 60);
  const hours = Math.floor(minutes / 60);
  const twoDigits = (value: number) => String(value % 60).padStart(2, '0');
  return hours > 0
    ? `${hours}:${twoDigits(minutes)}:${twoDigits(seconds)}`
    : `${minutes}:${twoDigits(seconds)}`;
}

/** When a pause of meeting notes ends, which is today or tomorrow. */
export function pausedUntilText(until: number, now: number, t: Translate, language: AppLanguage): string {
  const end = new Date(until);
  const time = end.toLocaleTimeString(language, { hour: 'numeric', minute: '2-digit' });
  return end.toDateString() === new Date(now).toDateString() ? time : t('time.tomorrow-at', { time });
}
