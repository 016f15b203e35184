import { expect, test } from 'vitest';
import { createChangeReaction } from './change-reaction.ts';
import type { LibraryChange } from './library-change.ts';

test.each<[LibraryChange, string[]]>([
  [{ kind: 'sessions' }, ['pages', 'conversations', 'notes']],
  [{ kind: 'events', sessionId: 's' }, ['pages', 'conversations']],
  [{ kind: 'events', sessionId: 's', inThread: true }, ['pages']],
  [{ kind: 'todos' }, ['pages', 'to-dos']],
])('%j reaches those whom it concerns', (change, expected) => {
  const told: string[] = [];
  createChangeReaction({
    tellPages: () => told.push('pages'),
    refreshConversations: () => told.push('conversations'),
    checkNotesReady: () => told.push('notes'),
    refreshTodos: () => told.push('to-dos'),
  })(change);
  expect(told).toEqual(expected);
});
