import { expect, test } from 'vitest';
import { failureText } from './failure-text.ts';

test.each([
  ['You signed out.', 'You signed out.'],
  ['Invalid sources.', 'Not sent.'],
  ['Quarro API 400', 'Not sent.'],
  ['fetch failed', 'Not sent.'],
  ['terminated', 'Not sent.'],
  ['The request took too long.', 'Not sent.'],
  ['', 'Not sent.'],
])('a screen says of the failure "%s": %s', (message, said) => {
  expect(failureText(new Error(message), 'Not sent.')).toBe(said);
});
