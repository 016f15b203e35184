import { expect, test } from 'vitest';
import type { AgentTurn } from '../../../main/conversation/events/agent-turn.ts';
import type { ItemStatus, TurnItem } from '../../../main/conversation/events/turn-item.ts';
import { finishedAgentTurn } from './finished-agent-turn.ts';

const steer = (text: string, status: ItemStatus): TurnItem => ({
  id: text,
  status,
  type: 'notice',
  notice: { code: 'steered', text },
});

test.each<[string, Partial<AgentTurn>, string | undefined]>([
  ['a completed turn', {}, 'Fix it'],
  ['a steered turn', { items: [steer('With tests', 'completed'), steer('Unread', 'pending')] }, 'With tests'],
  ['a running turn', { status: 'running' }, undefined],
  ['a turn without words', { text: '' }, undefined],
  ['a turn that nobody asked for', { taskId: 'woken' }, undefined],
])('the message that %s answers', (_, turn, words) => {
  const exchange = finishedAgentTurn([
    { kind: 'user', id: 'u', taskId: 'task', text: 'Fix it', createdAt: '' },
    {
      kind: 'agent',
      id: 'a',
      turn: { taskId: 'task', provider: 'claude', status: 'completed', items: [], text: 'Done', ...turn },
    },
  ]);
  expect(exchange?.lastUserMessage).toBe(words);
});
