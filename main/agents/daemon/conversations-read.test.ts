import { setImmediate as settled } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import type { ConversationProvider } from '../../conversation/threads/agent-providers.ts';
import type { AgentConversationRow } from '../../conversation/threads/conversation-row.ts';
import { createConversationsRead } from './conversations-read.ts';

const row = (provider: ConversationProvider, running: boolean): AgentConversationRow => ({
  sessionId: provider,
  provider,
  title: 'Work',
  running,
  needsYou: 0,
  stopUnconfirmed: false,
});

test('changes during a read are caught up with once, and nothing of an account that left is taken', async () => {
  const account = { signedIn: true, generation: 1 };
  const reads: ((rows: AgentConversationRow[]) => void)[] = [];
  const [setConversations, onTovraChange] = [vi.fn(), vi.fn()];
  const { refreshConversations, tovraWorking } = createConversationsRead({
    signedIn: () => account.signedIn,
    generation: () => account.generation,
    list: () => new Promise((resolve) => reads.push(resolve)),
    core: { setConversations },
    onRead() {},
    onTovraChange,
  });
  const answer = (...rows: AgentConversationRow[]) => settled(reads.at(-1)?.(rows));

  for (let changes = 0; changes < 3; changes++) refreshConversations();
  await answer(row('claude', true), row('tovra', true));
  await answer(row('claude', false), row('tovra', true));
  expect([reads.length, onTovraChange.mock.calls.length]).toEqual([2, 1]);
  expect(setConversations).toHaveBeenLastCalledWith([row('claude', false)]);
  expect(tovraWorking()).toEqual([{ sessionId: 'tovra', title: 'Work' }]);

  refreshConversations();
  Object.assign(account, { signedIn: false, generation: 2 });
  refreshConversations();
  await answer(row('claude', true), row('tovra', true));
  expect([setConversations.mock.lastCall, tovraWorking()]).toEqual([[[]], []]);
});
