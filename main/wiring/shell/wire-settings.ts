/** The settings of this computer and the application's own shortcuts, over the platform that carries them out. */
import { app, globalShortcut, nativeTheme, shell } from 'electron';
import { chooseLanguage, language, t } from '../../../catalogs/app-language.ts';
import type { AppLanguage } from '../../../catalogs/languages.ts';
import type { Environment } from '../../account/build-settings.ts';
import type { AuthService } from '../../account/sign-in/sign-in-service.ts';
import type { RecordFile } from '../../base/record-file.ts';
import { withoutWaiting } from '../../base/without-waiting.ts';
import { DOCS_ORIGIN } from '../../shell/guide/guide-site.ts';
import { createGuideWindow } from '../../shell/guide/guide-window.ts';
import { runsFromTemporaryLocation } from '../../shell/life/app-bundle.ts';
import { createGeneral, shownVersion } from '../../shell/settings/general-settings.ts';
import { enableLoginItemOnce, loginItemSwitch, openedAtLogin } from '../../shell/settings/login-item.ts';
import { createShortcuts } from '../../shell/shortcuts/app-shortcuts.ts';
import type { Updater } from '../../shell/updates/updater.ts';
import type { WiredDictation } from '../dictation/wire-dictation.ts';
import type { WiredMeetings } from '../meetings/wire-meetings.ts';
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
  target: Environment;
  auth: Pick<AuthService, 'getSessionToken'>;
  notificationsRefused: () => boolean;
  meetings: Pick<WiredMeetings, 'meetingHost' | 'startMeetingNotes' | 'reloadMeetingPanels'>;
  dictating: () => Pick<WiredDictation, 'dictationBar' | 'dictationKeyName'>;
}

export type WiredSettings = ReturnType<typeof wireSettings>;

const run = withoutWaiting('[general] a service could not follow a setting:');

export function wireSettings(surroundings: SettingsSurroundings) {
  const { platform, inUserData, prefs, windows, refreshMenus, updater } = surroundings;
  const { target, auth, dictating } = surroundings;
  const { reloadMeetingPanels, meetingHost, startMeetingNotes } = surroundings.meetings;

  const guideWindow = createGuideWindow({
    origin: DOCS_ORIGIN[target.name],
    sessionToken: () => auth.getSessionToken({ forceRefresh: true }),
    log: console,
  });
  const loginItem = loginItemSwitch(app, platform);
  const shortcuts = createShortcuts({
    platform,
    prefs,
    register: (accelerator, press) => globalShortcut.register(accelerator, press),
    unregister: (accelerator) => globalShortcut.unregister(accelerator),
    actions: { open: windows.openNoriva, meeting: startMeetingNotes },
    heldElsewhere: (accelerator) => dictating().dictationKeyName(accelerator),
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
    openGuide: () => guideWindow.open(),
    notificationsRefused: surroundings.notificationsRefused,
    onChange: (state) => windows.send('generalChanged', state),
  });

  /** Pages read their texts while they load, so they load again. */
  function showLanguage(chosen: AppLanguage): void {
    if (chosen === language) return;
    chooseLanguage(chosen);
    refreshMenus();
    for (const { native } of windows.manager.all()) native.webContents.reload();
    run(reloadMeetingPanels);
    run(meetingHost?.languageChanged);
    run(dictating().dictationBar.reload);
  }

  nativeTheme.on('updated', () => run(meetingHost?.appearanceChanged));

  return {
    general,
    shortcuts,
    guideWindow,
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
