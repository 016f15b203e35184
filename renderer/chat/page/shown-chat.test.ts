import { expect, test } from 'vitest';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';
import { draftNamed, renameNamed } from '../../composer/draft/unsent-drafts.ts';
import { scopeAt, shownChatOf, withAssigned, withRenamed } from './shown-chat.ts';

const CHATS: LibraryChat[] = [
  { id: 'main', title: 'Main', main: true },
  { id: 'topic', title: 'Topic' },
];

test.each([
  [
    'the main chat',
    undefined,
    undefined,
    CHATS,
    { id: 'main', isMainPage: true, isTopic: false, draftKey: 'noriva:main' },
  ],
  ['the main chat by its id', 'main', undefined, CHATS, { id: 'main', isMainPage: true, isTopic: false }],
  [
    'no main chat yet',
    undefined,
    undefined,
    [],
    { id: undefined, isMain: false, isTopic: false, draftKey: 'noriva' },
  ],
  ['a new topic', 'new', undefined, CHATS, { id: undefined, isTopic: true, draftKey: 'noriva:new' }],
  ['an unlisted chat', 'run', undefined, CHATS, { id: 'run', record: undefined, isTopic: true }],
  ['the main chat in a pane', 'main', {}, CHATS, { isMain: true, isMainPage: false, isTopic: true }],
  [
    'a pane without a topic',
    undefined,
    { draft: 'd' },
    CHATS,
    { id: undefined, draftKey: 'noriva-pane:new:d' },
  ],
])('%s', (_, topic, pane, chats, expected) => {
  expect(shownChatOf(topic, pane, chats)).toMatchObject(expected);
});

test("a pane's draft keeps its key through the making and the renaming of its chat", () => {
  const pane = { about: { item: { kind: 'session', id: 's', title: 'Call' } as const, onShow() {} } };
  const { draftKey, draftId = '' } = shownChatOf('new', pane, CHATS);
  expect(shownChatOf('new', pane, CHATS).draftKey).toBe(draftKey);
  draftNamed(draftId, 'made');
  expect(shownChatOf('made', pane, CHATS).draftKey).toBe(draftKey);
  renameNamed('made', 'lasting');
  expect(shownChatOf('lasting', pane, CHATS).draftKey).toBe(draftKey);
  expect(shownChatOf('new', pane, CHATS).draftKey).not.toBe(draftKey);
});

test('the scroller starts over with every chat but the one that a new topic became', () => {
  const blank = { route: 'new', key: 0 };
  const made = scopeAt(withAssigned(blank, 0, 'made'), 'made');
  expect(made.key).toBe(0);
  expect(scopeAt(withRenamed(made, { from: 'made', to: 'lasting' }), 'lasting').key).toBe(0);
  expect(scopeAt(made, 'new')).toEqual({ route: 'new', key: 1 });

  const elsewhere = scopeAt(blank, 'topic');
  expect(scopeAt(withAssigned(elsewhere, 0, 'made'), 'made').key).toBe(2);
});
