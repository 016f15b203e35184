/** Where somebody is in the settings: a page, and maybe something below it. */
import type { Person } from '../../../main/library/people/person.ts';
import type { SettingsPage, SettingsSubpage } from '../../kit/guide/settings-links.ts';
import { t } from '../../kit/translator.ts';
import { SUBPAGE_TITLE } from '../noriva-ai/subpages.ts';
import type { PageRow } from '../pages/settings-pages.ts';

export interface SettingsPlace {
  /** As it was chosen: it may not be listed, and shows as soon as it is. */
  page: string;
  subpage?: SettingsSubpage;
  /** Opened from the people, or from those of them who are blocked. */
  person?: string;
}

/** What is drawn of a place: only what there is now, and nothing below another page. */
export interface ShownPlace<Someone> {
  page: PageRow;
  subpage?: SettingsSubpage;
  person?: Someone;
}

const PAGE_OF: Readonly<Record<SettingsSubpage, SettingsPage>> = {
  activity: 'account',
  blocked: 'people',
  catalog: 'noriva-ai',
  memory: 'noriva-ai',
  voice: 'noriva-ai',
  'other-apps': 'noriva-ai',
};

export function shownPlace<Someone extends Pick<Person, 'id'>>(
  place: SettingsPlace,
  pages: readonly PageRow[],
  people: readonly Someone[] = [],
): ShownPlace<Someone> {
  const [account] = pages;
  const page = pages.find(({ id }) => id === place.page) ?? account;
  if (!page) throw new Error('The account page is always listed.');
  const { subpage } = place;
  return {
    page,
    subpage: subpage && PAGE_OF[subpage] === page.id ? subpage : undefined,
    person: page.id === 'people' ? people.find(({ id }) => id === place.person) : undefined,
  };
}

/** The place one step out; none when the next leaves the settings. */
export function stepOut(place: SettingsPlace, shown: ShownPlace<unknown>): SettingsPlace | undefined {
  if (shown.person) return { ...place, person: undefined };
  return shown.subpage && { ...place, subpage: undefined };
}

/** What stands over the page; nothing of its own where the page itself is shown. */
export function subpageTitle({
  subpage,
  person,
}: ShownPlace<Pick<Person, 'displayName'>>): string | undefined {
  if (person) return person.displayName;
  if (!subpage) return undefined;
  if (subpage === 'activity') return t('activity.title');
  return subpage === 'blocked' ? t('settings.blocked-people') : SUBPAGE_TITLE[subpage];
}
