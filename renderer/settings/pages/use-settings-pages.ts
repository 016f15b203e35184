/** Which pages the settings have for this account, and so where a link into them can lead. */
import { useMemo } from 'react';
import type { Person } from '../../../main/library/people/person.ts';
import { SETTING_READS } from '../../kit/data/setting-reads.ts';
import { useSettingRead } from '../../kit/data/use-cached.ts';
import type { SettingsLinks, SettingsPage, SettingsSubpage } from '../../kit/guide/settings-links.ts';
import { contextLayerOf } from '../../kit/status/context-layer.ts';
import {
  ACTIVITY_STREAKS,
  DICTATION,
  MAIN_CHAT_ANY_THREAD,
  MEMORY,
  useExperiments,
} from '../../kit/status/experiments.ts';

const NOBODY: readonly Person[] = [];

export function useSettingsPages(): Pick<SettingsLinks, 'opens'> {
  const { flags, meetingCapture } = useExperiments();
  const people = useSettingRead(SETTING_READS.people).data;
  return useMemo(() => {
    const layer = contextLayerOf(flags);
    const persons = people ?? NOBODY;
    const conditions: Partial<Record<SettingsPage | SettingsSubpage, boolean>> = {
      meetings: meetingCapture,
      dictation: flags[DICTATION] === true,
      people: layer.phase1 || persons.length > 0,
      'main-chat': flags[MAIN_CHAT_ANY_THREAD] === true,
      activity: flags[ACTIVITY_STREAKS] === true,
      memory: flags[MEMORY] === true,
      voice:
        people !== undefined &&
        (layer.phase3 || layer.phase4 || persons.some(({ voiceSamples }) => voiceSamples > 0)),
      blocked: persons.some(({ blocked, isSelf }) => blocked && !isSelf),
    };
    const holds = (place?: SettingsPage | SettingsSubpage) =>
      place === undefined || conditions[place] !== false;
    return { opens: (page, subpage) => holds(page) && holds(subpage) };
  }, [flags, meetingCapture, people]);
}
