import { isWindows } from './platform.ts';

/** Shortcuts are written once, in the signs of a Mac. Windows says them in words, in this order. */
const WINDOWS_MODIFIERS = new Map([
  ['⌃', 'Ctrl'],
  ['⌘', 'Ctrl'],
  ['⌥', 'Alt'],
  ['⇧', 'Shift'],
]);

const WINDOWS_KEYS = new Map([
  ['↩', 'Enter'],
  ['↑', 'Up'],
  ['↓', 'Down'],
  ['←', 'Left'],
  ['→', 'Right'],
  ['⌫', 'Backspace'],
]);

export function shortcutLabel(shortcut: string, windows = isWindows): string {
  if (!windows) return shortcut;
  const signs = [...shortcut];
  const end = signs.findIndex((sign) => !WINDOWS_MODIFIERS.has(sign));
  const modifiers = new Set(end < 0 ? signs : signs.slice(0, end));
  const key = (end < 0 ? [] : signs.slice(end)).join('').trimStart();
  const words = [...WINDOWS_MODIFIERS].filter(([sign]) => modifiers.has(sign)).map(([, word]) => word);
  return [...new Set(words), WINDOWS_KEYS.get(key) ?? key].join('+');
}
