/*
 * Checks requests about the general settings and passes them to the general service. Most take a
 * choice from a fixed list or nothing at all. Setting a shortcut also touches the dictation keys,
 * whose pause is switched off first.
 */
import { LANGUAGE_CHOICES } from '../../../catalogs/languages.ts';
import { APPEARANCES, HELP_TOPICS, SHORTCUT_IDS } from '../../shell/settings/general-state.ts';
import { fail, flag, oneOf } from '../checks/values.ts';
import { type Handlers, handle, type ServiceOf } from '../handler.ts';
import type { ShortcutPause, ShortcutPauseDeps } from '../shortcut-pause.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type General = typeof IpcInvoke.general;

/**
 * The dictation keys are needed for setting a shortcut; pauseForRecording is already a handler and
 * is used unwrapped.
 */
export interface GeneralDeps extends ShortcutPause, Pick<ShortcutPauseDeps, 'dictationKeys'> {
  general: ServiceOf<General>;
}

export function generalHandlers({
  general,
  dictationKeys,
  pauseForRecording,
}: GeneralDeps): Handlers<General> {
  return {
    get: handle(() => general.get()),
    setAppearance: handle((appearance) =>
      general.setAppearance(oneOf(appearance, APPEARANCES, 'appearance')),
    ),
    setLanguage: handle((language) => general.setLanguage(oneOf(language, LANGUAGE_CHOICES, 'language'))),
    setOpenAtLogin: handle((on) => general.setOpenAtLogin(flag(on, 'open at login'))),
    setShortcut: handle((id, accelerator) => {
      // Null is a valid value and reaches the service. The text itself is not examined here.
      if (accelerator !== null && typeof accelerator !== 'string') return fail('shortcut');
      // This comes after the check above, so a value of the wrong type leaves the pause as it was,
      // and before the service sets the new shortcut.
      dictationKeys.pauseShortcuts(false);
      return general.setShortcut(oneOf(id, SHORTCUT_IDS, 'shortcut'), accelerator);
    }),
    pauseShortcuts: pauseForRecording,
    checkForUpdates: handle(() => general.checkForUpdates()),
    restartToUpdate: handle(() => general.restartToUpdate()),
    openHelp: handle((topic) => general.openHelp(oneOf(topic, HELP_TOPICS, 'help topic'))),
    openNotificationSettings: handle(() => general.openNotificationSettings()),
  };
}
