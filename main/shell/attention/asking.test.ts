import { expect, test } from 'vitest';
import type { LibraryTodo } from '../../library/todos/todo.ts';
import { todoReason } from './asking.ts';

const CASES: [Partial<LibraryTodo>, ReturnType<typeof todoReason>][] = [
  [{ state: 'waiting' }, 'waiting'],
  [{ state: 'waiting', waitReason: 'user' }, 'waiting'],
  [{ state: 'waiting', waitReason: 'quota', lastOutcome: 'unknown' }, undefined],
  [{ state: 'open', lastOutcome: 'unknown' }, 'unverified'],
  [{ lastOutcome: 'unknown' }, 'unverified'],
  [{ state: 'open', lastOutcome: 'unknown', unverifiedSeen: true }, undefined],
  [{ state: 'open', lastOutcome: 'unknown', executionQueued: true }, undefined],
  [{ state: 'working', lastOutcome: 'unknown' }, undefined],
  [{ state: 'done', lastOutcome: 'unknown' }, undefined],
  [{ state: 'open', lastOutcome: 'completed' }, undefined],
];

test.each(CASES)('a to-do that is %o needs the user: %s', (fields, reason) => {
  expect(todoReason({ id: 'todo', title: 'Call the ferry', executionQueued: false, ...fields })).toBe(reason);
});
