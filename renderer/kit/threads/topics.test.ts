/*
 * Covers which chats count as topics, which of those are listed or at work, and how a place held
 * for a handed-over to-do lives and ends. The builders give only ids and the few fields that
 * decide a case; a chat has messages unless the test says otherwise.
 */
import { expect, test } from 'vitest';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';
import {
  type AskedThread,
  askedThreadOnScreen,
  settleAskedThreads,
  withAskedThreads,
} from './asked-threads.ts';
import { listedTopics, splitChats, workingTopics } from './topics.ts';

const chat = (id: string, more: Partial<LibraryChat> = {}): LibraryChat => ({
  id,
  title: id,
  hasMessages: true,
  ...more,
});
const todo = (more: object = {}) => ({ id: 'todo', executionQueued: false, ...more });
const idsOf = (rows: readonly { id: string }[]) => rows.map(({ id }) => id);

test('a chat without messages is a topic only while it is open, or a to-do runs in it', () => {
  const empty = { hasMessages: false };
  const chats = [
    chat('main', { main: true }),
    chat('said'),
    chat('open', empty),
    chat('run', empty),
    chat('no', empty),
  ];
  // `open` stays because its id is passed as the open one, `run` because a to-do names it as its
  // session. `no` has neither and drops out.
  const { main, topics } = splitChats(chats, 'open', [todo({ executionSessionId: 'run' })]);
  expect([main?.id, idsOf(topics)]).toEqual(['main', ['said', 'open', 'run']]);
});

// The columns are the to-do's fields, the topics already looked into, whether the chat is listed,
// and whether it counts as working.
test.each([
  ['working', { state: 'working' }, [], false, true],
  ['queued', { state: 'open', executionQueued: true }, [], false, true],
  ['working, and looked into', { state: 'working' }, ['own'], true, true],
  ['done, though still queued', { state: 'done', executionQueued: true }, [], true, false],
])(
  'a chat that the product AI picked up by itself, its to-do %s',
  (_, state, opened, isListed, isWorking) => {
    const topics = [chat('own', { pickup: 'proactive', todoId: 'todo' })];
    expect(listedTopics(topics, [todo(state)], new Set(opened))).toHaveLength(isListed ? 1 : 0);
    expect(workingTopics(topics, [todo(state)]).has('own')).toBe(isWorking);
  },
);

test('a held place goes from unnamed to named, and is given up when its thread is listed or has run elsewhere', () => {
  const unnamed: AskedThread = { todo: { id: 'todo', title: 'Book the room' }, at: '2026-03-01T09:00:00Z' };
  const named = [{ ...unnamed, sessionId: 'run' }];
  const topics = [chat('loose'), chat('pinned', { pinned: true })];
  // Until a session is known the place goes by the to-do's id, and it stands below pinned chats
  // but above the others.
  expect(withAskedThreads(topics, [unnamed])).toMatchObject([
    { id: 'pinned' },
    { id: 'todo', asking: true },
    { id: 'loose' },
  ]);
  expect(withAskedThreads([], named)).toMatchObject([{ id: 'run', asking: undefined }]);
  expect(askedThreadOnScreen(unnamed, [chat('early', { todoId: 'todo' })], [])).toBe(true);

  // `toBe` matters here: when nothing changes, the same array must come back, not an equal copy.
  expect(settleAskedThreads(named, topics, [], [todo()])).toBe(named);
  expect(settleAskedThreads(named, [chat('run')], [], [todo()])).toEqual([]);
  // Once the to-do was seen queued, a session of its own, `run`, keeps the place, while a session
  // called `other` gives it up.
  const marked = settleAskedThreads(named, topics, [], [todo({ executionQueued: true })]);
  expect(settleAskedThreads(marked, topics, [], [todo({ executionSessionId: 'run' })])).toBe(marked);
  expect(settleAskedThreads(marked, topics, [], [todo({ executionSessionId: 'other' })])).toEqual([]);
});
