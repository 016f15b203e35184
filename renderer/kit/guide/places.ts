/** Which pages of the user guide tell of which settings here: a link to one can open the settings themselves. */
import type { AppLanguage } from '../../../catalogs/languages.ts';
import type { SettingsPage, SettingsSubpage } from './settings-links.ts';

export interface GuidePlace {
  page: SettingsPage;
  subpage?: SettingsSubpage;
  /** As the settings call the place. */
  label: Readonly<Record<LabelLanguage, string>>;
  /** The anchors of the guide page's headings that tell of this application; the others tell of the phone's. */
  sections: readonly string[];
}

type LabelLanguage = (typeof LANGUAGE)[AppLanguage];

export const LANGUAGE = { 'en-US': 'en', 'ja-JP': 'ja', 'zh-TW': 'zh' } as const satisfies Record<
  AppLanguage,
  string
>;

/** By the name of the guide page. */
export const PLACES: Readonly<Record<string, GuidePlace>> = {
  account: {
    page: 'account',
    label: { en: 'Account', ja: 'アカウント', zh: '帳戶' },
    sections: ['account', 'name', 'plan'],
  },
  activity: {
    page: 'account',
    subpage: 'activity',
    label: { en: 'Account › Activity', ja: 'アカウント › アクティビティ', zh: '帳戶 › 活動' },
    sections: ['activity', 'all-time', 'previous-month', 'this-month'],
  },
  agents: {
    page: 'agents',
    label: { en: 'Agents', ja: 'エージェント', zh: '代理程式' },
    sections: ['agents'],
  },
  'blocked-people': {
    page: 'people',
    subpage: 'blocked',
    label: { en: 'People › Blocked people', ja: '人物 › ブロック中の人物', zh: '人物 › 已封鎖的人' },
    sections: ['blocked-people', 'unblock'],
  },
  connectors: {
    page: 'noriva-ai',
    subpage: 'catalog',
    label: { en: 'Noriva AI › Connectors', ja: 'Noriva AI › コネクター', zh: 'Noriva AI › 連接器' },
    sections: ['connectors'],
  },
  dictation: {
    page: 'dictation',
    label: { en: 'Dictation', ja: '音声入力', zh: '聽寫' },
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
    label: { en: 'Files', ja: 'ファイル', zh: '檔案' },
    sections: ['cloud', 'delete-audio-older-than', 'files', 'keep-new-audio'],
  },
  general: {
    page: 'general',
    label: { en: 'General', ja: '一般', zh: '一般' },
    sections: ['appearance', 'general', 'keyboard-shortcuts', 'open-at-login', 'updates', 'norivas-language'],
  },
  help: { page: 'help', label: { en: 'Help', ja: 'ヘルプ', zh: '說明' }, sections: ['help'] },
  'main-chat': {
    page: 'main-chat',
    label: { en: 'Main chat', ja: 'メインチャット', zh: '主對話' },
    sections: ['main-chat', 'main-chat-1', 'the-thread-youre-in', 'use-another-thread', 'your-ring-talks-to'],
  },
  'meeting-notes': {
    page: 'meetings',
    label: { en: 'Meeting notes', ja: '会議メモ', zh: '會議筆記' },
    sections: ['how-noriva-writes-your-meeting-transcript', 'meeting-notes', 'transcription-language'],
  },
  memory: {
    page: 'noriva-ai',
    subpage: 'memory',
    label: {
      en: 'Noriva AI › What Noriva remembers',
      ja: 'Noriva AI › Noriva が覚えていること',
      zh: 'Noriva AI › Noriva 記住的內容',
    },
    sections: ['about-you', 'forget-all-session-memories', 'instructions--memory', 'recent-context'],
  },
  people: { page: 'people', label: { en: 'People', ja: '人物', zh: '人物' }, sections: ['people'] },
  privacy: {
    page: 'privacy',
    label: { en: 'Privacy', ja: 'プライバシー', zh: '隱私' },
    sections: ['privacy'],
  },
  sessions: {
    page: 'sessions',
    label: { en: 'Sessions', ja: 'セッション', zh: '對話' },
    sections: ['custom-vocabulary', 'hide-sessions-with-no-speech', 'sessions'],
  },
  todo: {
    page: 'todos',
    label: { en: 'To Do', ja: 'ToDo', zh: '待辦' },
    sections: ['show-done-items-from', 'show-in-to-do', 'to-do'],
  },
  'use-noriva-in-ai-apps': {
    page: 'noriva-ai',
    subpage: 'other-apps',
    label: {
      en: 'Noriva AI › Use Noriva in other AI apps',
      ja: 'Noriva AI › 他の AI アプリで Noriva を使う',
      zh: 'Noriva AI › 在其他 AI 應用程式中使用 Noriva',
    },
    sections: ['other-ai-apps', 'use-noriva-in-other-ai-apps', 'view-the-full-docs-'],
  },
  'noriva-ai': {
    page: 'noriva-ai',
    label: { en: 'Noriva AI', ja: 'Noriva AI', zh: 'Noriva AI' },
    sections: ['connectors', 'other-ai-apps', 'noriva-ai', 'what-noriva-can-use'],
  },
  voice: {
    page: 'noriva-ai',
    subpage: 'voice',
    label: { en: 'Noriva AI › Voice', ja: 'Noriva AI › 音声', zh: 'Noriva AI › 語音' },
    sections: ['voice'],
  },
};

export function guidePath({ label }: GuidePlace, language: LabelLanguage, settingsTitle: string): string {
  return `${settingsTitle} › ${label[language]}`;
}
