/*
 * Checks two pure helpers on small made-up data: descendantsOf, with each family seen from the id
 * 'here', and briefSummary at its shortest and at its fullest. The returned set is spread into an
 * array, so the order of the members, which follows that of the rows, is checked as well.
 */
import { expect, test } from 'vitest';
import { briefSummary } from './brief-summary.ts';
import { descendantsOf } from './descendants.ts';

const row = (sessionId: string, parent?: string, root?: string) => ({ sessionId, parent, root });

test.each([
  ['children and their children', [row('a', 'here'), row('b', 'a'), row('c', 'other')], [], ['a', 'b']],
  ['through a chat, which is no member', [row('a', 'chat')], [{ id: 'chat', parent: 'here' }], ['a']],
  ['by the root, where the chain is broken', [row('a', 'gone', 'here')], [], ['a']],
  ['not from a loop elsewhere', [row('a', 'b'), row('b', 'a')], [], []],
  ['never itself, in a loop through it', [row('here', 'a', 'here'), row('a', 'here')], [], ['a']],
  ['by a row’s link before a chat’s', [row('a', 'other')], [{ id: 'a', parent: 'here' }], []],
])('threads descend: %s', (_, rows, chats, members) => {
  expect([...descendantsOf(rows, 'here', chats)]).toEqual(members);
});

test('a brief is summed up by what it holds', () => {
  // canAsk is true here and still adds no words, since the summary doesn't read it.
  const bare = { goal: 'Fix it', facts: [], limits: [], canAsk: true, shortened: false };
  const line = { id: 'line', text: 'Words', chip: 'Memory' };
  const previous = { agent: 'Codex', text: 'Half done' };
  expect(briefSummary(bare)).toBe('Your words');
  expect(briefSummary({ ...bare, facts: [line, line], limits: [line], previous, shortened: true })).toBe(
    'Your words · 2 facts · 1 limit · previous result · shortened',
  );
});
