import type { DictationPrefs } from '../../dictation/dictation-prefs.ts';
import type { KeySpec } from '../../dictation/trigger-key.ts';

/** What dictation says of itself for menus. */
export interface DictationMenuState {
  enabled: boolean;
  listening: boolean;
  prefs: Pick<DictationPrefs, 'toggle' | 'pasteLast' | 'microphone'>;
  /** There is a last dictation. */
  hasLast: boolean;
  inputs: readonly { uid: string; name: string }[];
}

export interface DictationMenu extends Pick<DictationMenuState, 'listening' | 'hasLast' | 'inputs'> {
  /** The name of the key that begins and ends it. */
  key?: string;
  pasteLast: string | null;
  microphone: string | null;
}

/** The tray's entries of dictation; none while it is off. */
export function dictationMenu(
  { enabled, listening, prefs, hasLast, inputs }: DictationMenuState,
  keyLabel: (key: KeySpec) => string,
): DictationMenu | undefined {
  if (!enabled) return undefined;
  const { toggle, pasteLast, microphone } = prefs;
  return { listening, hasLast, inputs, pasteLast, microphone, key: toggle ? keyLabel(toggle) : undefined };
}
