import { expect, test, vi } from 'vitest';
import { MIKA, startSetting } from '../../../standins/services/back-end/client.fixture.ts';
import { createPageAutomations } from './page-automations.ts';

test('one that was deleted without an answer is looked for: it could not be deleted a second time', async () => {
  const { services, clientOf } = await startSetting();
  const onDoubt = vi.fn();
  const automations = createPageAutomations({ api: clientOf(MIKA), unreadAmong: async () => [], onDoubt });
  const [{ id } = { id: '' }] = await automations.listAutomations();
  services.disturb('DELETE /agents/scheduled-tasks', { status: 403 });
  await expect(automations.deleteAutomation(id)).rejects.toThrow('403');
  expect(onDoubt).not.toHaveBeenCalled();

  services.disturb('DELETE /agents/scheduled-tasks', 'answer lost');
  await expect(automations.deleteAutomation(id)).rejects.toThrow();
  expect(onDoubt).toHaveBeenCalledOnce();
  expect((await automations.listAutomations()).map((each) => each.id)).not.toContain(id);
});
