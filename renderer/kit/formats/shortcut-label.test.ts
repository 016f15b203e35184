/*
 * Checks that a shortcut stays as written on a Mac and becomes words joined by plus signs on
 * Windows.
 */
import { expect, test } from 'vitest';
import { shortcutLabel } from './shortcut-label.ts';

// ⌃ and ⌘ both become Ctrl, which is said once.
test.each([
  ['⇧⌘N', 'Ctrl+Shift+N'],
  ['⌥⌘L', 'Ctrl+Alt+L'],
  ['⌘↩', 'Ctrl+Enter'],
  ['⌘[', 'Ctrl+['],
  ['⌃⌘K', 'Ctrl+K'],
  ['⌘ U', 'Ctrl+U'],
  ['⌫', 'Backspace'],
])('%s is %s on Windows, and itself on a Mac', (shortcut, words) => {
  expect(shortcutLabel(shortcut, true)).toBe(words);
  expect(shortcutLabel(shortcut, false)).toBe(shortcut);
});
