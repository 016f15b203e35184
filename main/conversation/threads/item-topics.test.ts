/*
 * Checks which conversation a question about an item joins: topicFor picks among topics alone,
 * while boundThreadForSession weighs topics against agent threads by time.
 */
import { expect, test } from 'vitest';
import { boundThreadForSession, topicFor } from './item-topics.ts';

const monday = '2026-01-05T10:00:00.000Z';
const tuesday = '2026-01-06T10:00:00.000Z';
const about = [{ kind: 'session', id: 'abc' } as const];

test('a new question goes to the newest topic about its item, never to the main chat', () => {
  // 'monday' matches through askSessionIds whatever the letter case, and wins over 'also monday'
  // because only a strictly later time replaces the one found first.
  const chats = [
    { id: 'undated', references: about },
    { id: 'monday', askSessionIds: ['ABC'], updatedAt: monday },
    { id: 'also monday', references: about, updatedAt: monday },
    { id: 'main', main: true, references: about, updatedAt: tuesday } as const,
    { id: 'another', references: [{ kind: 'todo', id: 'abc' } as const], updatedAt: tuesday },
  ];
  expect(topicFor(chats, { kind: 'session', id: 'abc' })).toBe('monday');
  // askSessionIds count only for the kind 'session'.
  expect(topicFor(chats, { kind: 'file', id: 'abc' })).toBeUndefined();
});

// A missing or unreadable time counts as 0, so the last row is a tie, and ties go to the topic
// because topics are listed first.
test.each([
  ['the newer of the two', monday, tuesday, { kind: 'agent', sessionId: 'thread' }],
  ['the topic, where both are as new', monday, monday, { kind: 'noriva', sessionId: 'topic' }],
  ['the topic, where neither has a time', undefined, 'lately', { kind: 'noriva', sessionId: 'topic' }],
])('a session is bound to %s', (_, topicAt, threadAt, bound) => {
  const topics = [{ id: 'topic', references: about, updatedAt: topicAt }];
  const threads = [{ sessionId: 'thread', askSessionIds: ['abc'], updatedAt: threadAt }];
  expect(boundThreadForSession(topics, threads, 'abc')).toEqual(bound);
  expect(boundThreadForSession(topics, threads, 'xyz')).toBeUndefined();
});
