import { isWindows } from '../platform.ts';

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
  const modifiers = /^[⌃⌘⌥⇧]*/.exec(shortcut)?.[0] ?? '';
  const key = shortcut.slice(modifiers.length).trimStart();
  const words = [...WINDOWS_MODIFIERS].filter(([sign]) => modifiers.includes(sign)).map(([, word]) => word);
  return [...new Set(words), WINDOWS_KEYS.get(key) ?? key].filter(Boolean).join('+');
}
