import { expect, test, vi } from 'vitest';

vi.hoisted(() => vi.stubGlobal('navigator', { platform: 'MacIntel' }));
const { shortcutLabel } = await import('./shortcut-label.ts');

test.each([
  ['⇧⌘N', 'Ctrl+Shift+N'],
  ['⌥⌘L', 'Ctrl+Alt+L'],
  ['⌘↩', 'Ctrl+Enter'],
  ['⌘[', 'Ctrl+['],
  ['⌃⌘K', 'Ctrl+K'],
  ['⌘ U', 'Ctrl+U'],
  ['⌫', 'Backspace'],
])('%s is %s on Windows', (shortcut, words) => {
  expect(shortcutLabel(shortcut, true)).toBe(words);
  expect(shortcutLabel(shortcut)).toBe(shortcut);
});
