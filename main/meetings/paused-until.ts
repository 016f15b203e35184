import type { AppLanguage } from '../../catalogs/languages.ts';
import type { Translate } from '../../catalogs/translator.ts';

/** When a pause of meeting notes ends, which is today or tomorrow. */
export function pausedUntilText(until: number, now: number, t: Translate, language: AppLanguage): string {
  const end = new Date(until);
  const time = end.toLocaleTimeString(language, { hour: 'numeric', minute: '2-digit' });
  return end.toDateString() === new Date(now).toDateString() ? time : t('time.tomorrow-at', { time });
}
