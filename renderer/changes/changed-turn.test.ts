import { expect, test } from 'vitest';
import type { AgentTurn } from '../../main/conversation/events/agent-turn.ts';
import { anEdit, aTurn } from '../conversation/turn/turn.fixture.ts';
import { changesOfAll, changesOfTurn } from './changed-turn.ts';

const messages = (
  [
    { taskId: 'kept', items: [anEdit('a.ts', 2), anEdit('named.ts')] },
    { taskId: 'idle' },
    { taskId: 'undone', items: [anEdit('a.ts', 5), anEdit('b.ts', 1)], undone: { files: 2 } },
    { taskId: 'with', items: [anEdit('b.ts', 1), anEdit('c.ts', 1)], undone: { files: 2, byEarlier: true } },
    { taskId: 'again', items: [anEdit('a.ts', 3)] },
  ] satisfies Partial<AgentTurn>[]
).map((turn) => ({ kind: 'agent' as const, id: turn.taskId, turn: aTurn(turn) }));

test.each([
  ['claude', ['a.ts +5', 'named.ts +0']],
  ['codex', ['a.ts +5']],
] as const)('all that %s changed leaves out what was undone', (provider, files) => {
  const changes = changesOfAll(provider, messages);
  expect(changes.files.map(({ path, added }) => `${path} +${added}`)).toEqual(files);
  expect(changes.messages).toBe(2);
});

test.each([
  ['claude', 'undone', { files: 3, byEarlier: false, later: { messages: 1, files: 2 } }],
  ['claude', 'with', { files: 2, byEarlier: true }],
  ['acp:other', 'undone', { files: 2, byEarlier: false }],
  ['claude', 'again', undefined],
] as const)('what was put back of %s’s turn "%s"', (provider, taskId, undone) => {
  expect(changesOfTurn(provider, messages, taskId).undone).toEqual(undone);
});
