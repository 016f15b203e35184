/*
 * Checks how chats and agent conversations merge into one short list: which entries are left out,
 * that the newest come first, and whether an entry shows a state or its age. The two builders date
 * entries in minutes before a fixed noon, so the expected order can be read off the numbers.
 */
import { expect, test } from 'vitest';
import { type ListedChat, type ListedConversation, recentThreadsOf } from './recent-threads.ts';

const NOW = new Date(2026, 0, 6, 12).getTime();
const minutesAgo = (minutes: number) => new Date(NOW - minutes * 60_000).toISOString();

const chat = (id: string, minutes: number, more: Partial<ListedChat> = {}): ListedChat => ({
  id,
  title: `About ${id}`,
  updatedAt: minutesAgo(minutes),
  ...more,
});

const conversation = (
  sessionId: string,
  minutes: number,
  more: Partial<ListedConversation> = {},
): ListedConversation => ({
  sessionId,
  provider: 'codex',
  title: `Work on ${sessionId}`,
  running: false,
  needsYou: 0,
  stopUnconfirmed: false,
  updatedAt: minutesAgo(minutes),
  ...more,
});

test('the newest threads come first, each once, with how they stand', () => {
  const chats = [
    chat('ferry', 3, { working: true }),
    chat('twice', 1),
    chat('main', 0, { main: true }),
    chat('asked', 0, { asking: true }),
    chat('empty', 0, { hasMessages: false }),
    chat('old', 60 * 24 * 3),
    chat('undated', 0, { updatedAt: undefined }),
  ];
  // The id `twice` is also a chat, one minute old. The conversation wins, so it sorts at five
  // minutes, behind `tests` at two and `ferry` at three, and its `needsYou` outranks `running`.
  const conversations = [
    conversation('twice', 5, { needsYou: 1, running: true }),
    conversation('tests', 2, { running: true }),
    conversation('starting', 0, { pending: true }),
    conversation('tour', 90),
  ];
  const threads = recentThreadsOf(chats, conversations, 6, NOW);
  // An undated entry sorts as instant 0, hence last, and gets no `meta` at all.
  expect(threads.map(({ sessionId, meta }) => `${sessionId}: ${meta}`)).toEqual([
    'tests: Working',
    'ferry: Working',
    'twice: Needs your OK',
    'tour: 2h',
    'old: Jan 3',
    'undated: undefined',
  ]);
  expect(threads[2]).toMatchObject({ provider: 'codex', title: 'Work on twice' });
  expect(recentThreadsOf(chats, conversations, undefined, NOW)).toHaveLength(5);
});

test('a thread whose last turn broke off waits for no OK', () => {
  const broken = { needsYou: 1, outcome: 'unknown' } as const;
  const ids = { id: 'request', conversationId: 'asks', taskId: 'task', payloadHash: 'hash' };
  const request = { ...ids, kind: 'permission' as const, title: 'Run a command', options: [] };
  // With a `request` the outcome isn't looked at, so the same broken row asks for an OK again.
  const threads = [conversation('broken', 1, broken), conversation('asks', 2, { ...broken, request })];
  expect(recentThreadsOf([], threads).map(({ meta }) => meta)).toEqual(["Didn't finish", 'Needs your OK']);
});
