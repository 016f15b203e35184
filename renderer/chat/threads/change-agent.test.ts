import { expect, test, vi } from 'vitest';
import { fakeBridge } from '../../kit/page.fixture.ts';
import { createAgentChange } from './change-agent.ts';

test('another agent gets a to-do once, also when the first could not be stopped at once', async () => {
  const stop = vi.fn().mockRejectedValueOnce(new Error('Not now.'));
  const { api, callsOf } = fakeBridge({
    'library.getTodoItself': (id: string) => ({ item: { id, title: 'Tides' } }),
    'agents.stop': stop,
  });
  const first = { sessionId: 'first', currentTaskId: 'old' };
  const onHandOff = vi.fn(async () => {
    first.currentTaskId = 'begun meanwhile';
  });
  const change = createAgentChange(api);
  const toCodex = () => change('codex', { todoId: 'todo', onHandOff, first: () => first });

  await expect(toCodex()).rejects.toThrow('Not now.');
  await toCodex();
  expect(onHandOff).toHaveBeenCalledExactlyOnceWith('codex', {
    todo: { id: 'todo', title: 'Tides' },
    accepted: true,
  });
  expect(callsOf('agents.stop')).toEqual([
    ['first', 'begun meanwhile'],
    ['first', 'begun meanwhile'],
  ]);
});
