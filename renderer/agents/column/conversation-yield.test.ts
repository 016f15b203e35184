import { expect, test } from 'vitest';
import type { AgentTurn } from '../../../main/conversation/events/agent-turn.ts';
import { anEdit, anOutput, aTurn } from '../../conversation/turn/turn.fixture.ts';
import { conversationYield } from './conversation-yield.ts';

const yieldOf = (...turns: Partial<AgentTurn>[]) =>
  conversationYield(turns.map((turn, place) => ({ kind: 'agent', id: `${place}`, turn: aTurn(turn) })));

test('each changed file counts once, and what was undone not at all', () => {
  const made = yieldOf(
    { taskId: 'first', items: [anEdit('a.md', 1), anEdit('b.md', 2), anOutput('out', 'b.md')] },
    { taskId: 'second', items: [anEdit('a.md', 3)] },
    { taskId: 'talk' },
    { taskId: 'undone', undone: { files: 1 }, items: [anEdit('c.md', 1), anOutput('gone', 'c.md')] },
  );
  expect(made).toMatchObject({ changes: 2, changedBy: ['first', 'second'], files: [{ path: 'b.md' }] });
});

test.each([
  ['claude', 1],
  ['codex', 0],
] as const)('an edit without a diff, by %s, counts as %i', (provider, changes) => {
  expect(yieldOf({ provider, items: [anEdit('a.md')] }).changes).toBe(changes);
});
