import { expect, test } from 'vitest';
import type { ChordModifier, KeySpec } from '../trigger-key.ts';
import { dictationKeyDefaults, dictationKeyHolding, keySpecAccelerator } from './dictation-keys.ts';
import { formatKeySpec } from './key-label.ts';

const chord = (keyCode: number, ...modifiers: ChordModifier[]): KeySpec => ({
  kind: 'chord',
  keyCode,
  modifiers,
});

test.each<[KeySpec, ...(string | null)[]]>([
  [chord(9, 'command', 'control'), '⌃⌘V', 'Ctrl+Win+V', 'Control+Command+V', null],
  [chord(49, 'option', 'control'), '⌃⌥ Space', 'Ctrl+Alt+Space', 'Control+Alt+Space', 'Control+Alt+Space'],
  [chord(36, 'shift', 'option'), '⌥⇧↩', 'Alt+Shift+Enter', 'Alt+Shift+Return', 'Alt+Shift+Return'],
  [chord(22, 'option'), '⌥6', 'Alt+6', 'Alt+6', 'Alt+6'],
  [chord(96), 'F5', 'F5', 'F5', 'F5'],
  [chord(48, 'control'), '⌃⇥', 'Ctrl+Tab', null, null],
  [chord(0, 'fn'), 'fn A', 'A', null, null],
  [chord(60), 'key 60', 'key 60', null, null],
  [{ kind: 'modifier', which: 'rightOption' }, 'right ⌥', 'right Alt', null, null],
])('%j is written %s and %s, and amounts to %s and %s', (key, ...expected) => {
  const platforms = ['darwin', 'win32'];
  expect([
    ...platforms.map((platform) => formatKeySpec(key, platform)),
    ...platforms.map((platform) => keySpecAccelerator(key, platform)),
  ]).toEqual(expected);
});

test('finds the first dictation key that has an accelerator, however it is written', () => {
  const keys = {
    ...dictationKeyDefaults('win32'),
    hold: chord(9, 'option', 'control'),
    copyLast: 'cmd+alt+c',
  };
  expect(dictationKeyHolding(keys, 'Control+Alt+V', 'win32')).toBe('hold');
  expect(dictationKeyHolding(keys, 'Control+Alt+V', 'win32', 'hold')).toBe('pasteLast');
  expect(dictationKeyHolding(keys, 'Control+Alt+C', 'win32')).toBe('copyLast');
  expect(dictationKeyHolding(keys, 'Control+Alt+C', 'darwin')).toBeUndefined();
});
