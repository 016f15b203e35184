import { useMemo } from 'react';
import type { Person } from '../../../main/library/people/person.ts';
import type { CachedRead } from '../../kit/data/cached-read.ts';
import { SETTING_READS } from '../../kit/data/setting-reads.ts';
import { useSettingRead } from '../../kit/data/use-cached.ts';
import type { SettingsLinks } from '../../kit/guide/settings-links.ts';
import { type ContextLayer, contextLayerOf } from '../../kit/status/context-layer.ts';
import { type ExperimentFlags, useExperiments } from '../../kit/status/experiments.ts';
import { hasSubpage, listedPages, type PageRow } from './settings-pages.ts';

export interface SettingsPages extends Pick<SettingsLinks, 'opens'> {
  pages: readonly PageRow[];
  people: CachedRead<Person[]>;
  layer: ContextLayer;
  flags: ExperimentFlags;
}

/** Which pages the settings have for this account, and so where a link into them can lead. */
export function useSettingsPages(): SettingsPages {
  const { flags, meetingCapture } = useExperiments();
  const people = useSettingRead(SETTING_READS.people, ['people']);
  const known = people.data;

  const facts = useMemo(() => ({ flags, meetingCapture, people: known }), [flags, meetingCapture, known]);
  const pages = useMemo(() => listedPages(facts), [facts]);
  const layer = useMemo(() => contextLayerOf(flags), [flags]);
  const opens = useMemo<SettingsLinks['opens']>(
    () => (page, subpage) =>
      pages.some(({ id }) => id === page) && (subpage === undefined || hasSubpage(subpage, facts)),
    [pages, facts],
  );
  return { pages, people, layer, flags, opens };
}
