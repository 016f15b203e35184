/** The pages of the settings, and which of them there are for this account now. */
import {
  ACTIVITY_STREAKS,
  DICTATION,
  MAIN_CHAT_ANY_THREAD,
  MEMORY,
} from '../../../main/account/feature-flags.ts';
import type { Person } from '../../../main/library/people/person.ts';
import type { SettingsPage, SettingsSubpage } from '../../kit/guide/settings-links.ts';
import type { PictureName } from '../../kit/icons/icons.ts';
import { contextLayerOf } from '../../kit/status/context-layer.ts';
import type { ExperimentFlags } from '../../kit/status/experiments.ts';
import { t } from '../../kit/translator.ts';
import { voiceSettingsVisible } from '../noriva-ai/voice-settings-visible.ts';

export type PageGroup = 'capture' | 'library' | 'noriva-ai' | 'privacy-help';

export interface PageRow {
  id: SettingsPage;
  label: string;
  icon: PictureName;
  group?: PageGroup;
}

const row = (id: SettingsPage, icon: PictureName, group?: PageGroup): PageRow => ({
  id,
  label: t(`settings.pane.${id}`),
  icon,
  group,
});

const PAGES: readonly PageRow[] = [
  row('account', 'user'),
  row('general', 'gear'),
  row('meetings', 'notes', 'capture'),
  row('dictation', 'mic', 'capture'),
  row('sessions', 'sessions', 'library'),
  row('todos', 'todos', 'library'),
  row('people', 'people', 'library'),
  row('files', 'files', 'library'),
  row('noriva-ai', 'noriva', 'noriva-ai'),
  row('main-chat', 'chat', 'noriva-ai'),
  row('agents', 'robot', 'noriva-ai'),
  row('privacy', 'circleDone', 'privacy-help'),
  row('help', 'help', 'privacy-help'),
];

export const GROUP_CAPTION: Readonly<Record<PageGroup, string>> = {
  capture: t('settings.group.capture'),
  library: t('sidebar.library'),
  'noriva-ai': t('settings.pane.noriva-ai'),
  'privacy-help': t('settings.group.privacy-help'),
};

/** What decides which pages there are. */
export interface PageFacts {
  flags: ExperimentFlags;
  meetingCapture: boolean;
  /** Absent until they are read. */
  people?: readonly Pick<Person, 'voiceSamples' | 'blocked' | 'isSelf'>[];
}

export function listedPages({ flags, meetingCapture, people = [] }: PageFacts): PageRow[] {
  const conditions: Partial<Record<SettingsPage, boolean>> = {
    meetings: meetingCapture,
    dictation: flags[DICTATION] === true,
    people: contextLayerOf(flags).phase1 || people.length > 0,
    'main-chat': flags[MAIN_CHAT_ANY_THREAD] === true,
  };
  return PAGES.filter(({ id }) => conditions[id] !== false);
}

export function hasSubpage(subpage: SettingsSubpage, { flags, people }: PageFacts): boolean {
  switch (subpage) {
    case 'activity':
      return flags[ACTIVITY_STREAKS] === true;
    case 'memory':
      return flags[MEMORY] === true;
    case 'voice':
      return people !== undefined && voiceSettingsVisible(contextLayerOf(flags), people);
    case 'blocked':
      return people?.some(({ blocked, isSelf }) => blocked && !isSelf) === true;
    default:
      return true;
  }
}
