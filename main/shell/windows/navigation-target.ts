/*
 * Names the places in the application that a navigation can lead to: a plain page name, or an
 * object whose one key says what kind of thing its ids belong to.
 */
import type { TopicCompanion } from './window-tabs.ts';

/**
 * `as const` keeps the entries as literals, so the union below follows this list and a misspelt
 * page fails to compile.
 */
export const NAVIGATION_PAGES = [
  'noriva',
  'sessions',
  'todos',
  'files',
  'settings',
  'settings-general',
  'settings-meetings',
  'needs-you',
  'dictation',
  'ring',
  'live-meeting',
  'new-claude',
  'new-codex',
  'new-tovra',
  'new-topic',
] as const;

/** Where a menu, the tray or a notification leads. */
export type NavigationTarget =
  | (typeof NAVIGATION_PAGES)[number]
  | { conversation: string }
  | { session: string }
  | { plan: { id: string; sessionId: string } }
  | { liveMeeting: { meetingId: string; tab: 'notes' | 'transcript' } }
  | { liveTopic: TopicCompanion };
