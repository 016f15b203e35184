import { expect, test } from 'vitest';
import { openStore } from '../../account/stores/local-store.ts';
import type { PageRequest } from '../../bridge/handler.ts';
import { anyServices } from '../../bridge/joined-bridge.fixture.ts';
import { type RequestRegistry, registerIpcHandlers } from '../../bridge/switchboard.ts';
import { createWindowDrafts } from '../../shell/windows/window-drafts.ts';
import { lettingGoOfSaved } from './saved-texts.ts';

const ID = '00000001-0000-4000-8000-000000000000';
const PAGE: PageRequest = { senderFrame: { url: 'file:///page', parent: null } };
const AUTOMATION = { prompt: 'Typed', timezone: 'UTC', recurrence: 'weekly:fri:17:30' };

test.each<[place: string, request: string, ...args: unknown[]]>([
  [`own-notes:${ID}`, 'library.editYourNotes', ID, 'Typed'],
  [`person-notes:${ID}`, 'people.update', ID, { notes: 'Typed' }],
  [`automation-instructions:${ID}`, 'automations.update', ID, { prompt: 'Typed' }],
  [`refused-automation:${ID}`, 'automations.create', AUTOMATION],
  ['instructions:chat', 'account.instructions.set', 'chat', 'Typed'],
])('the next page gets %s back until the back end has it', async (place, request, ...args) => {
  const store = openStore(':memory:', Buffer.alloc(32));
  const drafts = createWindowDrafts({
    openStore: async () => store,
    windows: { keyOf: () => 'main', keys: () => ['main'] },
  });
  const listeners = new Map<string, Parameters<RequestRegistry['handle']>[1]>();
  const registry: RequestRegistry = { handle: (channel, listener) => listeners.set(channel, listener) };
  let answer = async (): Promise<unknown> => {
    throw new Error('Offline');
  };
  registerIpcHandlers(lettingGoOfSaved(registry, { api: { counted: (write) => write }, drafts }), {
    ...anyServices(() => answer()),
    isTrustedSender: () => true,
  });
  const save = () => listeners.get(request)?.(PAGE, ...args);
  const left = async () => (await drafts.read(0)).map(([kept]) => kept);

  await drafts.keep(0, place, JSON.stringify({ text: 'Typed' }));
  await expect(save()).rejects.toThrow('Offline');
  answer = async () => ({ ok: false });
  await save();
  expect(await left()).toEqual([place]);
  answer = async () => ({ ok: true });
  await save();
  expect(await left()).toEqual([]);
  store.close();
});
