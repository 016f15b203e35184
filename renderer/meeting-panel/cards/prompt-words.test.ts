/*
 * Checks the prompt's title and detail at the edges of name shortening and of the countdown.
 */
import { expect, test } from 'vitest';
import { createTranslator } from '../../../catalogs/translator.ts';
import { promptWords } from './prompt-words.ts';

// A ship is one code point but two UTF-16 units, so 24 of them must stay whole. With the clock at
// 10,000, 4,001 ms left rounds up to 5s, and a passed deadline still says 1s.
test.each([
  [{ mode: 'ask', app: '🚢'.repeat(24) }, `${'🚢'.repeat(24)} call`, 'Take notes?'],
  [{ mode: 'confirm', app: '🚢'.repeat(25) }, `${'🚢'.repeat(23)}… meeting`, 'Take notes?'],
  [{ mode: 'countdown', app: 'Zoom', until: 14_001 }, 'Zoom meeting', 'Taking notes in 5s'],
  [{ mode: 'countdown', app: 'Zoom', until: 9_000 }, 'Zoom meeting', 'Taking notes in 1s'],
] as const)('the words of %j', (prompt, title, detail) => {
  expect(promptWords({ kind: 'prompt', ...prompt }, createTranslator('en-US'), 10_000)).toEqual({
    title,
    detail,
  });
});
