import { createContext } from 'react';

export type SettingsPage =
  | 'account'
  | 'agents'
  | 'dictation'
  | 'files'
  | 'general'
  | 'help'
  | 'main-chat'
  | 'meetings'
  | 'noriva-ai'
  | 'people'
  | 'privacy'
  | 'sessions'
  | 'todos';

export type SettingsSubpage = 'activity' | 'blocked' | 'catalog' | 'memory' | 'other-apps' | 'voice';

/** How links in drawn text reach this window's settings. The window's frame provides it. */
export interface SettingsLinks {
  /** The settings have such a page for this account now. */
  opens: (page: SettingsPage, subpage?: SettingsSubpage) => boolean;
  open: (page: SettingsPage, subpage?: SettingsSubpage) => void;
}

export const SettingsLinksContext = createContext<SettingsLinks | undefined>(undefined);
