import type { LanguageChoice } from '../../../catalogs/languages.ts';
import type { ShortcutFault } from '../../dictation/keys/key-spec.ts';
import type { UpdateStatus } from '../updates/update-status.ts';

export const APPEARANCES = ['system', 'light', 'dark'] as const;
export type Appearance = (typeof APPEARANCES)[number];

/** The application's own shortcuts, which work everywhere on this computer. */
export const SHORTCUT_IDS = ['open', 'meeting'] as const;
export type ShortcutId = (typeof SHORTCUT_IDS)[number];

export const HELP_TOPICS = ['guide', 'support', 'community'] as const;
export type HelpTopic = (typeof HELP_TOPICS)[number];

/** What holds for this computer, whoever is signed in. */
export interface GeneralState {
  appearance: Appearance;
  /** As chosen, not what "system" comes to. */
  language: LanguageChoice;
  /** None where this copy can't open at login; the reason says why. */
  openAtLogin: boolean | null;
  loginReason?: string;
  shortcuts: {
    open: ShortcutState;
    /** Only while meeting notes can be taken. */
    meeting?: ShortcutState;
  };
  version: string;
  update: UpdateStatus;
  notificationsRefused?: true;
}

export interface ShortcutState {
  accelerator: string | null;
  /** "unavailable" while another application holds the key. */
  status: 'off' | 'on' | 'unavailable';
}

/** Why a key can't be a shortcut. */
export type ShortcutProblem =
  | ShortcutFault
  /** A menu item, or a dictation key, has it: its name. */
  | { kind: 'menu'; detail: string }
  | { kind: 'other-row'; row: ShortcutId }
  /** The system doesn't give it. */
  | { kind: 'taken' };

export interface ShortcutChanged {
  state: GeneralState;
  /** With one, the shortcut stayed as it was. */
  problem?: ShortcutProblem;
}
