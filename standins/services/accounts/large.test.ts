/*
 * Builds a small account at a fixed time and checks its counts, times and references.
 */
import { expect, test } from 'vitest';
import { large } from './large.ts';

test('the account has the sizes asked for, and nothing in it lies ahead or points nowhere', () => {
  const now = Date.parse('2026-10-05T09:00:00Z');
  const { sessions, events, todos, files, changedAt } = large(now, {
    sessions: 30,
    chats: 20,
    todos: 15,
    files: 26,
  }).records;
  // A set drops repeated ids, so two rows with one id make the count fall short.
  const distinct = (rows: { id: string }[]) => new Set(rows.map(({ id }) => id));

  // The 26 files are two for each of the 10 recordings and 6 documents.
  expect([sessions, todos, files].map((rows) => distinct(rows).size)).toEqual([30, 15, 26]);
  expect(sessions.filter(({ sessionType }) => sessionType === 'chat')).toHaveLength(20);
  expect(sessions.filter(({ id }) => !events[id]?.length)).toEqual([]);
  // A row that is newer than the account's mark would be pulled again and again.
  expect([...sessions, ...files].filter(({ updateTime }) => updateTime > changedAt)).toEqual([]);
  // To-dos without a source session are left out; the others must name one that exists.
  expect(todos.filter(({ sourceSessionId: id }) => id && !distinct(sessions).has(id))).toEqual([]);
});
