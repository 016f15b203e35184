/**
 * Dictation has two keys that the helper watches and two shortcuts that the system does. Written as accelerators
 * they can be compared, with each other and with the application's other shortcuts.
 */
import type { DictationPrefs } from '../dictation-prefs.ts';
import type { KeySpec } from '../trigger-key.ts';
import { CODE_OF_KEY } from './key-codes.ts';
import { canonicalAccelerator, chordFromKeyEvent, writeAccelerator } from './key-spec.ts';

export const TRIGGER_KEY_FIELDS = ['toggle', 'hold'] as const;
export const DICTATION_SHORTCUT_IDS = ['pasteLast', 'copyLast'] as const;
export type DictationShortcutId = (typeof DICTATION_SHORTCUT_IDS)[number];

const DICTATION_KEY_FIELDS = [...TRIGGER_KEY_FIELDS, ...DICTATION_SHORTCUT_IDS];
export type DictationKeyField = (typeof DICTATION_KEY_FIELDS)[number];
export type DictationKeys = Pick<DictationPrefs, DictationKeyField>;

/** The fn key, which only a Mac tells of. */
export const DEFAULT_HOLD: KeySpec = { kind: 'modifier', which: 'fn' };

export function dictationKeyDefaults(platform: string): DictationKeys {
  const isMac = platform === 'darwin';
  return {
    toggle: { kind: 'modifier', which: 'rightOption' },
    hold: isMac ? DEFAULT_HOLD : { kind: 'modifier', which: 'rightControl' },
    pasteLast: isMac ? 'Control+Command+V' : 'Control+Alt+V',
    copyLast: null,
  };
}

export function sameKey(one: KeySpec | null, other: KeySpec | null): boolean {
  if (one?.kind === 'modifier') return other?.kind === 'modifier' && one.which === other.which;
  if (!one || other?.kind !== 'chord' || one.keyCode !== other.keyCode) return false;
  return one.modifiers.toSorted().join() === other.modifiers.toSorted().join();
}

/** The accelerator of a key; none for one that no accelerator can name: a modifier alone, or a chord with fn. */
export function keySpecAccelerator(key: KeySpec, platform: string): string | null {
  if (key.kind === 'modifier' || key.modifiers.includes('fn')) return null;
  const code = CODE_OF_KEY.get(key.keyCode);
  if (!code) return null;
  const press = {
    code,
    ctrlKey: key.modifiers.includes('control'),
    altKey: key.modifiers.includes('option'),
    shiftKey: key.modifiers.includes('shift'),
    metaKey: key.modifiers.includes('command'),
  };
  const chord = chordFromKeyEvent(press, platform);
  return chord ? writeAccelerator(chord) : null;
}

/** The first dictation key that amounts to a canonical accelerator. */
export function dictationKeyHolding(
  keys: DictationKeys,
  accelerator: string,
  platform: string,
  except?: DictationKeyField,
): DictationKeyField | undefined {
  return DICTATION_KEY_FIELDS.find((field) => {
    const key = keys[field];
    if (field === except || key === null) return false;
    const held =
      typeof key === 'string' ? canonicalAccelerator(key, platform) : keySpecAccelerator(key, platform);
    return held === accelerator;
  });
}
