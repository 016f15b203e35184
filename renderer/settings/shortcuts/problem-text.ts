/*
 * Turns the reason a key was refused into the sentence that the user reads, chosen by the kind of
 * problem. Only the message about a missing modifier differs by platform.
 */
import type { ShortcutId, ShortcutProblem } from '../../../main/shell/settings/general-state.ts';
import { t } from '../../kit/translator.ts';
import type { Platform } from './key-recorder.ts';

export const SHORTCUT_TITLE: Readonly<Record<ShortcutId, string>> = {
  open: t('settings.shortcuts.open'),
  meeting: t('settings.shortcuts.meeting'),
};

/** Why a key can't be the shortcut, and what to do about it. */
export function problemText(problem: ShortcutProblem, key: string, platform: Platform): string {
  switch (problem.kind) {
    case 'needs-modifier':
      return platform === 'darwin'
        ? t('settings.shortcuts.needs-mac')
        : t('settings.shortcuts.needs-windows');
    case 'text-key':
      return t('settings.shortcuts.text-key', { key });
    case 'system':
      // The reason is part of the message key, so a reason without a message of its own falls back
      // to the general text for a taken key.
      return t(`settings.shortcuts.system.${problem.reason}`, {
        key,
        defaultValue: t('settings.shortcuts.taken', { key }),
      });
    case 'menu':
      return t('settings.shortcuts.menu', { key, item: problem.detail });
    case 'other-row':
      return t('settings.shortcuts.other-row', { row: SHORTCUT_TITLE[problem.row] });
    case 'taken':
      return t('settings.shortcuts.taken', { key });
  }
}
