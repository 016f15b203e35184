/** The settings of this computer and the application's own shortcuts, over the platform that carries them out. */
import { app, globalShortcut, nativeTheme, shell } from 'electron';
import { chooseLanguage, language, t } from '../../catalogs/app-language.ts';
import type { AppLanguage } from '../../catalogs/languages.ts';
import type { RecordFile } from '../base/record-file.ts';
import { type Step, withoutWaiting } from '../base/without-waiting.ts';
import type { GuideWindow } from '../shell/guide/guide-window.ts';
import { runsFromTemporaryLocation } from '../shell/life/app-bundle.ts';
import { createGeneral, shownVersion } from '../shell/settings/general-settings.ts';
import { enableLoginItemOnce, loginItemSwitch, openedAtLogin } from '../shell/settings/login-item.ts';
import { createShortcuts } from '../shell/shortcuts/app-shortcuts.ts';
import type { Updater } from '../shell/updates/updater.ts';
import type { MainWindows } from './wire-windows.ts';

export interface SettingsSurroundings {
  platform: NodeJS.Platform;
  inUserData: (...path: string[]) => string;
  prefs: RecordFile<string | boolean>;
  /** What the application was built from, where the build knows it. */
  commit?: string;
  windows: MainWindows;
  refreshMenus: () => void;
  /** None before there is an updater. */
  updater: () => Pick<Updater, 'state' | 'checkManually' | 'restart'> | undefined;

  guideWindow: Pick<GuideWindow, 'open'>;
  notificationsRefused: () => boolean;

  startMeetingNotes?: () => void;
  /** The name of the dictation key that has these keys. */
  dictationKeyHolding?: (accelerator: string) => string | undefined;
  meetingPanels?: { reload: Step };
  meetingHost?: { languageChanged: Step; appearanceChanged: Step };
  dictationBar?: { reload: Step };
}

const run = withoutWaiting('[general] a service could not follow a setting:');

export function wireSettings(surroundings: SettingsSurroundings) {
  const { platform, inUserData, prefs, windows, refreshMenus, updater } = surroundings;
  const { meetingPanels, meetingHost, dictationBar } = surroundings;

  const loginItem = loginItemSwitch(app, platform);
  const shortcuts = createShortcuts({
    platform,
    prefs,
    register: (accelerator, press) => globalShortcut.register(accelerator, press),
    unregister: (accelerator) => globalShortcut.unregister(accelerator),
    actions: { open: windows.openNoriva, meeting: surroundings.startMeetingNotes ?? (() => {}) },
    heldElsewhere: surroundings.dictationKeyHolding ?? (() => undefined),
    onChange() {
      refreshMenus();
      general.changed();
    },
  });

  const general = createGeneral({
    platform,
    prefs,
    setThemeSource(appearance) {
      nativeTheme.themeSource = appearance;
    },
    language: { system: () => app.getPreferredSystemLanguages(), show: showLanguage },
    loginItem: { ...loginItem, unavailable: () => whyNotAtLogin(platform) },
    shortcuts,
    update: () => updater()?.state(),
    checkForUpdates: () => updater()?.checkManually(),
    restartToUpdate: () => void updater()?.restart(),
    version: shownVersion(app.getVersion(), surroundings.commit),
    openExternal: (address) => shell.openExternal(address),
    openGuide: () => surroundings.guideWindow.open(),
    notificationsRefused: surroundings.notificationsRefused,
    onChange: (state) => windows.send('generalChanged', state),
  });

  /** Pages read their texts while they load, so they load again. */
  function showLanguage(chosen: AppLanguage): void {
    if (chosen === language) return;
    chooseLanguage(chosen);
    refreshMenus();
    for (const { native } of windows.manager.all()) native.webContents.reload();
    run(meetingPanels?.reload);
    run(meetingHost?.languageChanged);
    run(dictationBar?.reload);
  }

  nativeTheme.on('updated', () => run(meetingHost?.appearanceChanged));

  return {
    general,
    shortcuts,
    enableLoginItemOnce: () =>
      enableLoginItemOnce({
        isPackaged: app.isPackaged,
        platform,
        exePath: app.getPath('exe'),
        markerPath: inUserData('login-item-enabled'),
        set: loginItem.set,
      }),
    /** Whether nobody asked for this start: then no window shows. */
    openedAtLogin: () =>
      openedAtLogin({
        platform,
        processArguments: process.argv,
        wasOpenedAtLogin: app.getLoginItemSettings().wasOpenedAtLogin,
      }),
  };
}

function whyNotAtLogin(platform: NodeJS.Platform): string | undefined {
  if (!app.isPackaged) return t('settings.general.login-dev');
  const isTemporary = platform === 'darwin' && runsFromTemporaryLocation(app.getPath('exe'));
  return isTemporary ? t('settings.general.login-move') : undefined;
}
