import { entryOf } from '../../../main/base/values/stored-values.ts';
import { GUIDE_ORIGINS } from '../../../main/shell/guide/guide-site.ts';
import { type GuidePlace, guidePath, PLACES } from './places.ts';
import type { SettingsLinks } from './settings-links.ts';

/** The settings that a link leads to, and the words for the way there. */
export interface GuideTarget {
  target: Pick<GuidePlace, 'page' | 'subpage'>;
  path: string;
}

/** The place that a guide link tells of; none for a part of the page that tells of the phone. */
export function guidePlaceOf(address: string): GuidePlace | undefined {
  const url = URL.parse(address);
  if (!url || !GUIDE_ORIGINS.includes(url.origin)) return undefined;
  const [, name = ''] = /^\/app\/([a-z0-9-]+)$/.exec(url.pathname) ?? [];
  const place = entryOf(PLACES, name);
  const isToldThere = url.hash === '' || place?.sections.includes(url.hash.slice(1));
  return isToldThere ? place : undefined;
}

export function guideTargets(opens: SettingsLinks['opens']): (address: string) => GuideTarget | undefined {
  return (address) => {
    const place = guidePlaceOf(address);
    if (!place || !opens(place.page, place.subpage)) return undefined;
    const { page, subpage } = place;
    return { target: { page, subpage }, path: guidePath(place) };
  };
}
