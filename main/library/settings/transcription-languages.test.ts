/*
 * Checks the order and number of the languages on offer, and how a stored code is turned into one
 * of today's.
 */
import { expect, test } from 'vitest';
import {
  TRANSCRIPT_LANGUAGE_MODES,
  TRANSCRIPTION_LANGUAGE_CODES,
  TRANSCRIPTION_LANGUAGES,
  transcriptionLanguageOf,
} from './transcription-languages.ts';

test('languages are offered by their English names, several at once first', () => {
  const names = TRANSCRIPTION_LANGUAGES.map(({ displayNameEn }) => displayNameEn);
  expect(names.slice(0, 3)).toEqual(['Multi-language', 'Afrikaans', 'Albanian']);
  // In the table Chinese stands between these two; sorting by English name moves it behind
  // Chichewa.
  expect(names[names.indexOf('Burmese') + 1]).toBe('Cantonese');
  expect(names[names.indexOf('Chichewa') + 1]).toBe('Chinese');
  // The set drops repeated codes, so a new row that reuses one leaves 102 unchanged.
  expect(new Set(TRANSCRIPTION_LANGUAGE_CODES).size).toBe(102);
  expect(TRANSCRIPT_LANGUAGE_MODES.find(({ code }) => code === 'fil')).toEqual({
    code: 'fil',
    language: 'Filipino / Tagalog',
    displayName: 'Filipino',
    displayNameEn: 'Filipino',
  });
});

test.each([
  [undefined, 'auto'],
  ['', 'auto'],
  ['en-GB', 'en'],
  ['zh-TW', 'zh'],
  ['xx', 'xx'],
])('a stored %s is read as %s', (stored, code) => {
  expect(transcriptionLanguageOf(stored)).toBe(code);
});
