/*
 * Checks how replies and quotes are read from stored records, including where the two author
 * lookups differ over case.
 */
import { expect, test } from 'vitest';
import { quotedAuthorOf, quoteOf, replyToOf } from './message-reference.ts';

test('an answer names the message and its author', () => {
  const replyTo = { messageId: 'm', author: 'user' };
  // Strict equality demands that an empty excerpt leaves no key behind.
  expect(replyToOf({ replyTo: { ...replyTo, excerpt: '' } })).toStrictEqual(replyTo);
  expect(replyToOf({ replyTo: { ...replyTo, author: '' } })).toBeUndefined();
});

test.each([
  ['The User', 'user', 'The User'],
  ['The user', 'user', 'user'],
  ['CODEX', 'codex', 'CODEX'],
  ['Noriva', 'noriva', 'noriva'],
  ['Reviewer', 'Reviewer', 'Reviewer'],
])('a quote of %s is by %s, and by %s where names are exact', (name, quoted, exact) => {
  // The first quote lacks text and is skipped, so the second supplies the excerpt.
  const quotes = [{ author: name }, { author: name, text: ' Two\n words ' }];
  expect(quoteOf({ quotes })).toStrictEqual({ author: quoted, excerpt: 'Two words' });
  expect(quotedAuthorOf(name)).toBe(exact);
});
