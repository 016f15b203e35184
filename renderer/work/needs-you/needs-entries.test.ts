import { expect, it } from 'vitest';
import { plan, row, todo } from '../work.fixture.ts';
import { needsEntries, todoAsk } from './needs-entries.ts';

it('lists what it has the records of, in the order of the items', () => {
  const plans = [plan([], { id: 'asks', ask: { goal: 'Look' } }), plan([])];
  const entries = needsEntries(
    [
      { kind: 'plan', planId: 'plan', sessionId: 'chat' },
      { kind: 'plan', planId: 'asks', sessionId: 'chat' },
      { kind: 'conversation', sessionId: 'thread', provider: 'claude' },
      { kind: 'todo', todoId: 'elsewhere', reason: 'waiting' },
      { kind: 'todo', todoId: 'todo', reason: 'unverified' },
    ],
    { plans, rows: [row({ preview: 'Ordered.' })], todos: [todo({ executionSessionId: 'thread' })] },
  );
  expect(entries).toMatchObject([
    { kind: 'plan' },
    { kind: 'ask' },
    { kind: 'row' },
    { ask: 'Claude finished: Ordered.' },
  ]);
});

it.each([
  [todo({ waitingOn: 'How long?' }), 'waiting', undefined, 'How long?'],
  [todo(), 'waiting', undefined, 'Waiting on you'],
  [todo(), 'unverified', row({ provider: 'tovra', preview: 'Ordered.' }), "Didn't finish"],
  [todo(), 'unverified', row(), "Didn't finish"],
] as const)('words what a to-do asks (%#)', (item, reason, run, words) => {
  expect(todoAsk(item, reason, run)).toBe(words);
});
