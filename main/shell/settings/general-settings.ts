/**
 * What is set for this computer, whoever is signed in: looks, language, opening at login and the application's own
 * shortcuts. Every change is told to the pages as the whole new state.
 */
import {
  type AppLanguage,
  chosenAppLanguage,
  isLanguageChoice,
  type LanguageChoice,
} from '../../../catalogs/languages.ts';
import type { RecordFile } from '../../base/record-file.ts';
import type { AppShortcuts } from '../shortcuts/app-shortcuts.ts';
import type { UpdateStatus } from '../updates/update-status.ts';
import {
  APPEARANCES,
  type Appearance,
  type GeneralState,
  type HelpTopic,
  type ShortcutChanged,
  type ShortcutId,
} from './general-state.ts';
import type { LoginItem } from './login-item.ts';

export interface GeneralDeps {
  platform: NodeJS.Platform;
  prefs: RecordFile<string | boolean>;
  setThemeSource: (appearance: Appearance) => void;
  language: { system: () => readonly string[]; show: (language: AppLanguage) => void };
  /** With the reason where this copy can't open at login. */
  loginItem: LoginItem & { unavailable: () => string | undefined };
  shortcuts: Pick<AppShortcuts, 'start' | 'state' | 'set' | 'pause'>;
  /** None before there is an updater. */
  update: () => UpdateStatus | undefined;
  checkForUpdates: () => void;
  restartToUpdate: () => void;
  /** As people read it. */
  version: string;
  openExternal: (address: string) => Promise<void>;
  openGuide: () => void | Promise<void>;
  /** Whether the system refused to show the last banner. */
  notificationsRefused: () => boolean;
  onChange: (state: GeneralState) => void;
}

export type General = ReturnType<typeof createGeneral>;

export const HELP_ADDRESSES = {
  support: 'https://noriva.example/support',
  community: 'https://community.noriva.example',
} as const;

const NOTIFICATION_SETTINGS_URL = {
  mac: 'x-apple.systempreferences:com.apple.Notifications-Settings.extension',
  windows: 'ms-settings:notifications',
};

export function createGeneral(deps: GeneralDeps) {
  const { prefs, language, loginItem, shortcuts, setThemeSource, openExternal, onChange } = deps;

  function appearance(): Appearance {
    return APPEARANCES.find((each) => each === prefs.get('appearance')) ?? 'system';
  }

  function get(): GeneralState {
    const loginReason = loginItem.unavailable();
    return {
      appearance: appearance(),
      language: keptLanguage(prefs),
      openAtLogin: loginReason === undefined ? loginItem.get() : null,
      ...(loginReason !== undefined && { loginReason }),
      shortcuts: shortcuts.state(),
      version: deps.version,
      update: deps.update() ?? { status: 'idle' },
      ...(deps.notificationsRefused() && { notificationsRefused: true }),
    };
  }

  function changed(): GeneralState {
    const state = get();
    onChange(state);
    return state;
  }

  return {
    start(): void {
      setThemeSource(appearance());
      shortcuts.start();
    },

    get,
    /** For those whose part of the state changed. */
    changed: () => void changed(),

    setAppearance(chosen: Appearance): GeneralState {
      prefs.set('appearance', chosen);
      setThemeSource(chosen);
      return changed();
    },

    setLanguage(choice: LanguageChoice): GeneralState {
      prefs.set('language', choice);
      language.show(chosenAppLanguage(choice, language.system()));
      return changed();
    },

    setOpenAtLogin(open: boolean): GeneralState {
      if (loginItem.unavailable() === undefined) loginItem.set(open);
      return changed();
    },

    setShortcut(id: ShortcutId, accelerator: string | null): ShortcutChanged {
      const refused = shortcuts.set(id, accelerator);
      return { state: changed(), ...refused };
    },

    pauseShortcuts: shortcuts.pause,
    checkForUpdates: deps.checkForUpdates,
    restartToUpdate: deps.restartToUpdate,

    async openHelp(topic: HelpTopic): Promise<void> {
      await (topic === 'guide' ? deps.openGuide() : openExternal(HELP_ADDRESSES[topic]));
    },

    openNotificationSettings: () =>
      openExternal(NOTIFICATION_SETTINGS_URL[deps.platform === 'win32' ? 'windows' : 'mac']),
  };
}

/** The choice, which is not yet a language: "system" follows the computer's. */
export function keptLanguage(prefs: Pick<RecordFile<string | boolean>, 'get'>): LanguageChoice {
  const kept = prefs.get('language');
  return isLanguageChoice(kept) ? kept : 'system';
}

/** The version, with the beginning of the commit that the application was built from, where the build knows it. */
export function shownVersion(version: string, commit?: string): string {
  return commit ? `${version} (${commit.slice(0, 7)})` : version;
}
