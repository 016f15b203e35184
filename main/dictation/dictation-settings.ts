import type { MeetingInput } from '../meetings/meeting-devices.ts';
import type { ShortcutProblem } from '../shell/settings/general-state.ts';
import type { DictationPermissions } from './dictation-permissions.ts';
import type { DictationPrefs } from './dictation-prefs.ts';
import type { RingSettings } from './ring-settings.ts';

export interface DictationSettings {
  prefs: DictationPrefs;
  inputs: MeetingInput[];
  /** None until the helper has reported them. */
  permissions: DictationPermissions | null;
  /** Only where a ring can be used. */
  ring?: RingSettings;
}

/** The preferences as they are now; with a problem, the change was not taken. */
export interface PrefsChanged {
  prefs: DictationPrefs;
  problem?: PrefsProblem;
}

export type PrefsProblem =
  | { kind: 'needs-shortcut' | 'same-key' }
  | { kind: 'shortcut'; id: 'toggle' | 'hold' | 'pasteLast' | 'copyLast'; problem: ShortcutProblem };
