/** What the panel tells of: a release of the application, or an announcement to this account. */
import type { Announcement, Highlight, Release } from '../../../main/shell/news/whats-new.ts';
import { language } from '../../kit/translator.ts';

export type NewsItem = Release | Announcement;

export function itemKey(item: NewsItem): string {
  return 'key' in item ? item.key : item.version;
}

/** A date names a day, which is the same day everywhere. */
export function releaseDate({ date }: Pick<NewsItem, 'date'>): string {
  const day = new Date(date);
  if (Number.isNaN(day.getTime())) return '';
  return new Intl.DateTimeFormat(language, { dateStyle: 'long', timeZone: 'UTC' }).format(day);
}

/** One highlight a page; without any, the title has a page to itself. */
export function pagesOf({ highlights, title }: NewsItem): Highlight[] {
  return highlights.length > 0 ? highlights : [{ title, body: '', image: null, alt: null }];
}
