/** A dictation key as each system writes keys: "⌃⌥ Space" and "right ⌥", "Ctrl+Alt+Space" and "right Alt". */
import type { ChordModifier, KeySpec, ModifierKey } from '../trigger-key.ts';
import { KEY_NAMES } from './key-codes.ts';

const MODIFIER_LABELS: Record<ModifierKey, { mac: string; windows: string }> = {
  fn: { mac: 'fn', windows: 'Fn' },
  leftOption: { mac: 'left ⌥', windows: 'left Alt' },
  rightOption: { mac: 'right ⌥', windows: 'right Alt' },
  leftCommand: { mac: 'left ⌘', windows: 'left Win' },
  rightCommand: { mac: 'right ⌘', windows: 'right Win' },
  leftControl: { mac: 'left ⌃', windows: 'left Ctrl' },
  rightControl: { mac: 'right ⌃', windows: 'right Ctrl' },
  leftShift: { mac: 'left ⇧', windows: 'left Shift' },
  rightShift: { mac: 'right ⇧', windows: 'right Shift' },
};

/** In the order in which they are written. */
type Written = [ChordModifier, string][];

const MAC_SYMBOLS: Written = [
  ['fn', 'fn '],
  ['control', '⌃'],
  ['option', '⌥'],
  ['shift', '⇧'],
  ['command', '⌘'],
];

const WINDOWS_WORDS: Written = [
  ['control', 'Ctrl'],
  ['command', 'Win'],
  ['option', 'Alt'],
  ['shift', 'Shift'],
];

const WINDOWS_KEY_NAME = new Map([
  ['↩', 'Enter'],
  ['⇥', 'Tab'],
  ['⌫', 'Backspace'],
  ['←', 'Left'],
  ['→', 'Right'],
  ['↓', 'Down'],
  ['↑', 'Up'],
]);

export function formatKeySpec(key: KeySpec, platform = 'darwin'): string {
  const isWindows = platform === 'win32';
  if (key.kind === 'modifier') return MODIFIER_LABELS[key.which][isWindows ? 'windows' : 'mac'];

  const name = KEY_NAMES.get(key.keyCode) ?? `key ${key.keyCode}`;
  const held = (isWindows ? WINDOWS_WORDS : MAC_SYMBOLS)
    .filter(([modifier]) => key.modifiers.includes(modifier))
    .map(([, written]) => written);
  if (isWindows) return [...held, WINDOWS_KEY_NAME.get(name) ?? name].join('+');
  const symbols = held.join('');
  return name.length > 1 ? `${symbols.trimEnd()} ${name}`.trim() : `${symbols}${name}`;
}
