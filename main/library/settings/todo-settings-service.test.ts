import { expect, test } from 'vitest';
import { MIKA, startSetting } from '../../../standins/services/back-end/client.fixture.ts';
import { createTodoSettings } from './todo-settings-service.ts';

async function open() {
  const { services, clientOf } = await startSetting();
  const happened: unknown[] = [];
  const settings = createTodoSettings({
    api: clientOf(MIKA),
    placeTodos: async (items) => void happened.push(items),
    // The sign-in number stays the same, so `stillCurrent` does not throw in these tests.
    generation: () => 1,
    onChange: () => happened.push('changed'),
  });
  return { services, records: services.accountOf(MIKA), happened, settings };
}

test('an order is shown only once the back end has it, and before the pages are told', async () => {
  const { services, records, happened, settings } = await open();
  const order = [{ id: records.todos[0]?.id ?? '', sortOrder: 7 }];
  services.disturb('PATCH /sessions/inbox-items/reorder', { status: 403 });
  await expect(settings.reorder(order)).rejects.toThrow('Quarro API 403');
  await Promise.all([settings.reorder(order), settings.setSort('due'), settings.reorder([])]);
  // The refused order left no trace. The three later writes announce once each, and `order` stands
  // first because placing it belongs to the write that is announced.
  expect(happened).toEqual([order, 'changed', 'changed', 'changed']);
  expect(await settings.getSort()).toBe('custom');
});

test('a switch remembers what it was, and unknown approvals read as the careful ones', async () => {
  const { records, settings } = await open();
  // Without a stored value `enabled` reads as true, hence `was: true` below.
  records.settings.extras = {};
  const collection = await settings.setCollection('enabled', false);
  expect(collection).toMatchObject({
    enabled: false,
    othersFollowUps: false,
    history: [{ key: 'enabled', was: true }],
  });
  expect(await settings.getCollection()).toEqual(collection);

  expect(await settings.setApprovals('bypass')).toBe('bypass');
  records.todoModes.permission_mode = 'always';
  expect(await settings.getApprovals()).toBe('ask_irreversible');
});

test('a choice that arrived without an answer is read again, for what is shown would be wrong', async () => {
  const { services, happened, settings } = await open();
  services.disturb('PATCH /sessions/inbox-items/interaction-mode', 'answer lost');
  await expect(settings.setApprovals('bypass')).rejects.toThrow();
  // The failed write was still announced, since it may have taken effect, and reading again finds
  // that it did.
  expect([happened, await settings.getApprovals()]).toEqual([['changed'], 'bypass']);
});
