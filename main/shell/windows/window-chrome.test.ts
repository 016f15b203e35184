/*
 * Checks how windowChrome picks the look of a window on Windows from the release and the dark
 * setting. Both are passed in, so the result doesn't depend on the machine that runs the tests.
 */
import { expect, test } from 'vitest';
import { windowChrome } from './window-chrome.ts';

/**
 * The same in all rows: the overlay stays transparent with or without Mica.
 */
const clear = { color: '#00000000', height: 52 };

test.each([
  ['Windows 11', '10.0.22621', true, { backgroundMaterial: 'mica', backgroundColor: '#00000000' }],
  ['a later Windows', '10.0.26100', false, { backgroundMaterial: 'mica' }],
  ['dark Windows 10', '10.0.19045', true, { backgroundColor: '#18181b' }],
  ['light Windows 10', '10.0.19045', false, { backgroundColor: '#ffffff' }],
])('%s draws the window its own way', (_system, osRelease, dark, material) => {
  const chrome = windowChrome({ platform: 'win32', dark, osRelease });
  const symbolColor = dark ? '#fcfcfc' : '#18181b';
  expect(chrome).toMatchObject({ titleBarOverlay: { ...clear, symbolColor }, ...material });
  // toMatchObject passes over extra keys, so a material wrongly given to Windows 10 would show up
  // only here.
  expect('backgroundMaterial' in chrome).toBe('backgroundMaterial' in material);
});
