import type { LanguageChoice } from '../../../catalogs/languages.ts';
import type {
  Appearance,
  GeneralState,
  HelpTopic,
  ShortcutChanged,
  ShortcutId,
} from '../../shell/settings/general-state.ts';
import { request } from './operation.ts';

export const general = {
  get: request<() => GeneralState>(0),
  setAppearance: request<(appearance: Appearance) => GeneralState>(1),
  setLanguage: request<(language: LanguageChoice) => GeneralState>(1),
  setOpenAtLogin: request<(on: boolean) => GeneralState>(1),
  /** None leaves the action without a shortcut. */
  setShortcut: request<(id: ShortcutId, accelerator: string | null) => ShortcutChanged>(2),
  /** While a page records a key, so that the key does nothing else. */
  pauseShortcuts: request<(paused: boolean) => void>(1),
  checkForUpdates: request<() => void>(0),
  restartToUpdate: request<() => void>(0),
  openHelp: request<(topic: HelpTopic) => void>(1),
  openNotificationSettings: request<() => void>(0),
};
