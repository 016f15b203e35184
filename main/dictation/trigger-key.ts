/** The keys that begin and end a dictation: a modifier key alone, or a key with modifiers. */

export const MODIFIER_KEYS = [
  'fn',
  'leftOption',
  'rightOption',
  'leftCommand',
  'rightCommand',
  'leftControl',
  'rightControl',
  'leftShift',
  'rightShift',
] as const;
export type ModifierKey = (typeof MODIFIER_KEYS)[number];

export const CHORD_MODIFIERS = ['command', 'option', 'control', 'shift', 'fn'] as const;
export type ChordModifier = (typeof CHORD_MODIFIERS)[number];

export type KeySpec =
  | { kind: 'modifier'; which: ModifierKey }
  /** The key by its number on a Mac keyboard, on every system. */
  | { kind: 'chord'; keyCode: number; modifiers: ChordModifier[] };

const LAST_KEY_CODE = 127;

export function isKeySpec(value: unknown): value is KeySpec {
  const { kind, which, keyCode, modifiers } = Object(value);
  if (kind === 'modifier') return MODIFIER_KEYS.includes(which);
  if (kind !== 'chord' || !Array.isArray(modifiers)) return false;
  const isKey = Number.isInteger(keyCode) && keyCode >= 0 && keyCode <= LAST_KEY_CODE;
  const isKnown = modifiers.every((modifier) => CHORD_MODIFIERS.includes(modifier));
  return isKey && isKnown && new Set(modifiers).size === modifiers.length;
}
