/** Which pages of the user guide tell of which settings here: a link to one can open the settings themselves. */
import type { TextKey } from '../../../catalogs/translator.ts';
import { t } from '../translator.ts';
import type { SettingsPage, SettingsSubpage } from './settings-links.ts';

/**
 * Where one guide page leads in the settings. The page and subpage are handed on to open them, and
 * the sections decide whether a link to a heading counts: a link without an anchor is accepted,
 * one with an anchor has to name a listed section.
 */
export interface GuidePlace {
  page: SettingsPage;
  /**
   * Left out when the guide page tells of a whole settings page; the way there then ends at the
   * page's own title.
   */
  subpage?: SettingsSubpage;
  /** The anchors of the guide page's headings that tell of this application; the others tell of the phone's. */
  sections: readonly string[];
}

/**
 * The satisfies check demands a title for each subpage, so a new one in SettingsSubpage won't
 * compile until it is added here. The const assertion keeps the exact text keys, which a plain
 * string type would lose. Keys and titles can differ in name: "catalog" is shown under the title
 * for connectors.
 */
const SUBPAGE_TITLE = {
  activity: 'activity.title',
  blocked: 'people.blocked-people.title',
  catalog: 'noriva-ai.connectors',
  memory: 'noriva-ai.memory.title',
  'other-apps': 'noriva-ai.other-apps.title',
  voice: 'noriva-ai.voice.title',
} as const satisfies Record<SettingsSubpage, TextKey>;

/** By the name of the guide page. */
export const PLACES: Readonly<Record<string, GuidePlace>> = {
  account: {
    page: 'account',
    sections: ['account', 'name', 'plan'],
  },
  activity: {
    page: 'account',
    subpage: 'activity',
    sections: ['activity', 'all-time', 'previous-month', 'this-month'],
  },
  agents: {
    page: 'agents',
    sections: ['agents'],
  },
  'blocked-people': {
    page: 'people',
    subpage: 'blocked',
    sections: ['blocked-people', 'unblock'],
  },
  connectors: {
    page: 'noriva-ai',
    subpage: 'catalog',
    sections: ['connectors'],
  },
  dictation: {
    page: 'dictation',
    sections: [
      'clean-up',
      'delete-all-dictations',
      'dictation',
      'dictation-bar',
      'history',
      'input',
      'shortcuts',
      'vocabulary',
    ],
  },
  files: {
    page: 'files',
    sections: ['cloud', 'delete-audio-older-than', 'files', 'keep-new-audio'],
  },
  general: {
    page: 'general',
    sections: ['appearance', 'general', 'keyboard-shortcuts', 'open-at-login', 'updates', 'norivas-language'],
  },
  help: { page: 'help', sections: ['help'] },
  'main-chat': {
    page: 'main-chat',
    sections: ['main-chat', 'main-chat-1', 'the-thread-youre-in', 'use-another-thread', 'your-ring-talks-to'],
  },
  'meeting-notes': {
    page: 'meetings',
    sections: ['how-noriva-writes-your-meeting-transcript', 'meeting-notes', 'transcription-language'],
  },
  memory: {
    page: 'noriva-ai',
    subpage: 'memory',
    sections: ['about-you', 'forget-all-session-memories', 'instructions--memory', 'recent-context'],
  },
  people: { page: 'people', sections: ['people'] },
  privacy: {
    page: 'privacy',
    sections: ['privacy'],
  },
  sessions: {
    page: 'sessions',
    sections: ['custom-vocabulary', 'hide-sessions-with-no-speech', 'sessions'],
  },
  todo: {
    page: 'todos',
    sections: ['show-done-items-from', 'show-in-to-do', 'to-do'],
  },
  'use-noriva-in-ai-apps': {
    page: 'noriva-ai',
    subpage: 'other-apps',
    sections: ['other-ai-apps', 'use-noriva-in-other-ai-apps', 'view-the-full-docs-'],
  },
  'noriva-ai': {
    page: 'noriva-ai',
    sections: ['connectors', 'other-ai-apps', 'noriva-ai', 'what-noriva-can-use'],
  },
  voice: {
    page: 'noriva-ai',
    subpage: 'voice',
    sections: ['voice'],
  },
};

/** The way there, as the settings call it. */
export function guidePath({ page, subpage }: GuidePlace): string {
  // The pane's text key is built from the page's name, so renaming a page means renaming its key
  // in the catalogs too. For the guide page "connectors" the parts are Settings, Noriva AI and
  // Connectors.
  const way = [t('settings.title'), t(`settings.pane.${page}`), subpage && t(SUBPAGE_TITLE[subpage])];
  // Without a subpage the last part is undefined. Joining it would leave a separator at the end,
  // as in "Settings › General › ", so it is dropped first.
  return way.filter(Boolean).join(' › ');
}
