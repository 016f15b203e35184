/** A dictation key as each system writes keys: "⌃⌥ Space" and "right ⌥", "Ctrl+Alt+Space" and "right Alt". */
import { t } from '../../../catalogs/app-language.ts';
import type { ChordModifier, KeySpec, ModifierKey } from '../trigger-key.ts';
import { KEY_NAMES } from './key-codes.ts';

/** A modifier that there is once on each side of the keyboard. */
type PairedKey = Exclude<ModifierKey, 'fn'>;

const PAIRED_KEYS: Record<PairedKey, { side: 'left' | 'right'; mac: string; windows: string }> = {
  leftOption: { side: 'left', mac: '⌥', windows: 'Alt' },
  rightOption: { side: 'right', mac: '⌥', windows: 'Alt' },
  leftCommand: { side: 'left', mac: '⌘', windows: 'Win' },
  rightCommand: { side: 'right', mac: '⌘', windows: 'Win' },
  leftControl: { side: 'left', mac: '⌃', windows: 'Ctrl' },
  rightControl: { side: 'right', mac: '⌃', windows: 'Ctrl' },
  leftShift: { side: 'left', mac: '⇧', windows: 'Shift' },
  rightShift: { side: 'right', mac: '⇧', windows: 'Shift' },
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
  if (key.kind === 'modifier') return modifierLabel(key.which, isWindows);

  const name = KEY_NAMES.get(key.keyCode) ?? `key ${key.keyCode}`;
  const held = (isWindows ? WINDOWS_WORDS : MAC_SYMBOLS)
    .filter(([modifier]) => key.modifiers.includes(modifier))
    .map(([, written]) => written);
  if (isWindows) return [...held, WINDOWS_KEY_NAME.get(name) ?? name].join('+');
  const symbols = held.join('');
  return name.length > 1 ? `${symbols.trimEnd()} ${name}`.trim() : `${symbols}${name}`;
}

function modifierLabel(which: ModifierKey, isWindows: boolean): string {
  if (which === 'fn') return isWindows ? 'Fn' : 'fn';
  const { side, mac, windows } = PAIRED_KEYS[which];
  return t(`dictation.key.${side}`, { key: isWindows ? windows : mac });
}
