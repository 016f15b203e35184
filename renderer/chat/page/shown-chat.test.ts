import { expect, test } from 'vitest';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';
import { draftNamed, renameNamed } from '../../composer/draft/unsent-drafts.ts';
import type { ChatPane } from './noriva-view-props.ts';
import { scopeAt, shownChatOf, withAssigned, withRenamed } from './shown-chat.ts';

const CHATS: LibraryChat[] = [
  { id: 'main', title: 'Main', main: true },
  { id: 'topic', title: 'Topic' },
];

const PANE: ChatPane = { onExpand() {} };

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
  ['the main chat in a pane', 'main', PANE, CHATS, { isMain: true, isMainPage: false, isTopic: true }],
  [
    'a pane without a topic',
    undefined,
    PANE,
    CHATS,
    { id: undefined, draftKey: expect.stringMatching('^noriva-pane:new:.') },
  ],
])('%s', (_, topic, pane, chats, expected) => {
  expect(shownChatOf({ topic, pane, draftOf: pane && '' }, chats)).toMatchObject(expected);
});

test('a draft about some items keeps its key wherever it is shown, and through the making of its chat', () => {
  const about = 'session:a session:b';
  const keyOf = (topic: string, pane?: ChatPane) =>
    shownChatOf({ topic, pane, draftOf: about }, CHATS).draftKey;
  const { draftKey, draftId = '' } = shownChatOf({ topic: 'new', pane: PANE, draftOf: about }, CHATS);
  expect([keyOf('new', PANE), keyOf('new')]).toEqual([draftKey, draftKey]);
  draftNamed(draftId, 'made');
  expect(keyOf('made')).toBe(draftKey);
  renameNamed('made', 'lasting');
  expect(keyOf('lasting', PANE)).toBe(draftKey);
  expect(keyOf('new', PANE)).not.toBe(draftKey);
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
