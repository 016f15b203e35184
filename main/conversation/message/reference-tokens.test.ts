/*
 * These tests pin how tokens in a text are split, named and written. Tables of texts go through
 * splitReferences and nameThreads, and the last test sends what askMessage writes back through
 * referencesIn and nameReferences, so writer and readers must agree on one token form.
 */
import { expect, test } from 'vitest';
import {
  askMessage,
  nameReferences,
  namesAnything,
  nameThreads,
  referencesIn,
  splitReferences,
  threadsIn,
} from './reference-tokens.ts';

test.each([
  [
    'See @[session:abc] and @[file:f1].',
    ['See ', { kind: 'session', id: 'abc' }, ' and ', { kind: 'file', id: 'f1' }, '.'],
  ],
  ['@[todo:x]', [{ kind: 'todo', id: 'x' }]],
  ['@[Session:abc] @[file:] @[thread:x]', ['@[Session:abc] @[file:] @[thread:x]']],
  ['@[file:a\n@[todo:b]', ['@[file:a\n', { kind: 'todo', id: 'b' }]],
  ['', []],
])('splits "%s"', (text, pieces) => {
  expect(splitReferences(text)).toEqual(pieces);
});

// The first opener takes all the rest as its id, because an id may itself hold "@[", and is
// refused once for its missing bracket. If the pattern demanded the bracket, each of the 100,000
// openers would scan to the end before failing.
test('a text of brackets that never close is read once', () => {
  const open = '@[file:'.repeat(100_000);
  expect(splitReferences(open)).toEqual([open]);
  expect(namesAnything(`${open}@[thread:${open}`)).toBe(false);
});

test.each([
  ['Asked @[thread:x] , then', 'Asked, then'],
  ['Asked @[thread:x] Claude', 'Asked Claude'],
  ['Done @[thread:x]', 'Done'],
  ['X @[thread:x]\nY', 'X\nY'],
  ['Asked @[thread:codex] to review', 'Asked Codex to review'],
  ['Asked @[thread:x] @[thread:codex]', 'Asked Codex'],
  ['Asked @[thread:x] @[thread:y] .', 'Asked.'],
  ['@[thread:x] @[thread:codex] answered', 'Codex answered'],
])('names the threads of "%s"', (text, named) => {
  expect(nameThreads(text, (thread) => (thread === 'codex' ? 'Codex' : undefined))).toBe(named);
});

test('what a question is about stands before its words, and is found again there', async () => {
  const about = { kind: 'session', id: 'A' };
  expect(askMessage(about, 'What was decided?')).toBe('@[session:A] What was decided?');
  expect(askMessage(undefined, 'Hello')).toBe('Hello');
  const todos = ['a', 'b'].map((id) => ({ kind: 'todo', id }));
  const message = askMessage(todos, '');
  // An empty question still gets the joining blank, so the message ends in one.
  expect(message).toBe('@[todo:a] @[todo:b] ');
  expect(referencesIn(message)).toEqual(todos);
  expect(threadsIn('@[thread:one]@[thread:two]')).toEqual(['one', 'two']);
  expect(await nameReferences(message, async ({ id }) => `To-do ${id}`)).toBe('To-do a To-do b ');
});
