/*
 * Runs the text helpers for references against a fake bridge: naming the tokens in a text, finding
 * what a run's card is about, and pulling file mentions out of a message. The bridge is shared by
 * the tests, so its calls add up.
 */
import { expect, test } from 'vitest';
import { fakeBridge } from '../page.fixture.ts';
import { mentionFor, pullMentions } from './file-mentions.ts';
import { withReferenceNames } from './reference-names.ts';
import { runItemOf } from './run-item.ts';

const { api, callsOf } = fakeBridge({
  'library.getTodoItself': () => ({ item: { title: 'Book the ferry' } }),
  'library.getSession': () => Promise.reject(new Error('offline')),
  'library.listFiles': () => [{ id: 'map', name: 'map.pdf' }],
  'agents.listConversations': () => [{ sessionId: 'a', provider: 'codex' }],
});

// The session can't be read and the file `gone` isn't listed, so both go by their kind. A title
// passed in spares the read. Thread b has neither a conversation nor a title, so its token goes.
test.each([
  ['@[todo:x], @[session:x] and @[file:map]', 'Book the ferry, From session and map.pdf'],
  ['@[file:gone]', 'From file'],
  ['@[session:known]', 'Harbour'],
  ['Asked @[thread:a], @[thread:known] and @[thread:b]', 'Asked Codex, Harbour and'],
])('"%s" leaves as "%s"', async (text, named) => {
  expect(await withReferenceNames(api, text, { known: 'Harbour' })).toBe(named);
});

// Without a thread token no conversations are listed. The three files share one namer, which keeps
// the promise of the list.
test('only what the text needs is read, and the files once', async () => {
  const before = callsOf('agents.listConversations').length;
  const readsBefore = callsOf('library.listFiles').length;
  await withReferenceNames(api, '@[file:map] @[file:a] @[file:b]');
  expect(callsOf('agents.listConversations')).toHaveLength(before);
  expect(callsOf('library.listFiles')).toHaveLength(readsBefore + 1);
});

test("a run's card is about its to-do or its automation", () => {
  const card = { title: 'Weekly', inboxItemId: 'todo', scheduledTaskId: 'task' };
  expect(runItemOf({ ...card, kind: 'todo' })).toEqual({ kind: 'todo', id: 'todo', title: 'Weekly' });
  expect(runItemOf({ ...card, kind: 'automation' })).toMatchObject({ kind: 'automation', id: 'task' });
  expect(runItemOf({ kind: 'todo', title: 'Weekly' })).toBeUndefined();
});

// A path named twice comes back once. Where nothing known is found, even the double blank stays.
test.each([
  ['Look at @a.md and @"b c.md" now', 'Look at and now', ['a.md', 'b c.md']],
  ['@a.md\n@a.md is new', 'is new', ['a.md']],
  ['Look  at @other.md or mika@a.md', 'Look  at @other.md or mika@a.md', []],
])('takes the known files out of "%s"', (text, words, paths) => {
  const known = ['a.md', 'b c.md'];
  expect(pullMentions(text, (path) => known.includes(path))).toEqual({ words, paths });
  expect(paths.map(mentionFor).every((mention) => text.includes(mention))).toBe(true);
});
