/*
 * Checks `refusalOf` against a list that is already full, so each new word is refused, while a
 * renamed one can pass.
 */
import { expect, test } from 'vitest';
import { refusalOf } from './refusals.ts';

const vocabulary = {
  terms: [
    { id: 'harbour', term: 'Harbour Office' },
    { id: 'mika', term: 'Mika' },
  ],
  maxTerms: 2,
  maxTermLength: 14,
};

// "Harbour Office" has exactly 14 characters. "mika" as a new word shows that a duplicate is
// reported before a full list.
test.each([
  ['   ', 'harbour', 'VOCABULARY_TERM_EMPTY'],
  ['Harbour Offices', 'harbour', 'VOCABULARY_TERM_TOO_LONG'],
  ['𠮷𠮷𠮷𠮷𠮷𠮷𠮷𠮷𠮷𠮷𠮷𠮷𠮷𠮷', 'harbour', undefined],
  ['a b c d e f', 'harbour', 'VOCABULARY_TERM_TOO_MANY_WORDS'],
  ['a  b c d e', 'harbour', undefined],
  ['a\\b', 'harbour', 'VOCABULARY_TERM_UNSUPPORTED_CHARACTERS'],
  ['MIKA', 'harbour', 'VOCABULARY_TERM_EXISTS'],
  ['MIKA', 'mika', undefined],
  ['mika', undefined, 'VOCABULARY_TERM_EXISTS'],
  ['Jonas', undefined, 'VOCABULARY_FULL'],
])('"%s" as the word of %s: %s', (text, editing, refusal) => {
  expect(refusalOf(text, vocabulary, editing)).toBe(refusal);
});
