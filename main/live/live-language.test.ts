import { expect, test } from 'vitest';
import { LIVE_LANGUAGE_COUNT, liveLanguage, liveLanguageNames } from './live-language.ts';

test.each([
  [undefined, { live: true }],
  [' AUTO ', { live: true }],
  ['en_GB', { live: true, code: 'eng' }],
  ['zh-Hant-TW', { live: true, code: 'zho' }],
  ['nn', { live: true, code: 'nor' }],
  ['yue', { live: true, code: 'yue' }],
  ['haw-US', { live: false, name: 'Hawaiian (United States)' }],
  ['haw_US', { live: false, name: 'haw_US' }],
  ['constructor', { live: false, name: 'constructor' }],
])('the setting %s', (setting, gate) => {
  expect(liveLanguage(setting)).toEqual(gate);
});

test('the languages are listed in the window’s own', () => {
  expect(liveLanguageNames('en-US')).toHaveLength(LIVE_LANGUAGE_COUNT);
  expect(liveLanguageNames('en-US').join()).toContain('Mongolian,Māori');
  expect(liveLanguageNames('ja-JP')).toContain('ドイツ語');
});

test('a language that has no name in the window’s own is listed by its English one', () => {
  expect(liveLanguageNames('haw-US')).toContain('Umbundu');
});
