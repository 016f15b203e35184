/*
 * Checks when a text that a page has kept is let go, by running real drafts over an in-memory
 * store through the wrapped registry. `core` joins them: a test keeps a text, sends the saving
 * request as a page would, and lists the places still held. A text must outlast a thrown error and
 * a refusal, and go only after a save that carried it.
 */
import { expect, onTestFinished, test } from 'vitest';
import { openStore } from '../../account/stores/local-store.ts';
import type { PageRequest } from '../../bridge/handler.ts';
import { anyServices } from '../../bridge/joined-bridge.fixture.ts';
import { type RequestRegistry, registerIpcHandlers } from '../../bridge/switchboard.ts';
import { createWindowDrafts } from '../../shell/windows/window-drafts.ts';
import { lettingGoOfSaved } from './saved-texts.ts';

const ID = '00000001-0000-4000-8000-000000000000';
const PAGE: PageRequest = { senderFrame: { url: 'file:///page', parent: null } };
const AUTOMATION = { prompt: 'Typed', timezone: 'UTC', recurrence: 'weekly:fri:17:30' };

function core(answer: () => Promise<unknown>) {
  const store = openStore(':memory:', Buffer.alloc(32));
  onTestFinished(() => store.close());
  const drafts = createWindowDrafts({
    openStore: async () => store,
    windows: { keyOf: () => 'main', keys: () => ['main'] },
  });
  // Collects the wrapped listeners, so that `save` can call them directly without Electron.
  const listeners = new Map<string, Parameters<RequestRegistry['handle']>[1]>();
  const registry: RequestRegistry = { handle: (channel, listener) => listeners.set(channel, listener) };
  registerIpcHandlers(lettingGoOfSaved(registry, { api: { counted: (write) => write }, drafts }), {
    ...anyServices(answer),
    isTrustedSender: () => true,
  });
  return {
    keep: (place: string, text: string) => drafts.keep(0, place, JSON.stringify({ text })),
    save: (request: string, ...args: unknown[]) => listeners.get(request)?.(PAGE, ...args),
    left: async () => (await drafts.read(0)).map(([kept]) => kept),
  };
}

// A create request carries no id, so the wrapper names only `refused-automation:`; the draft kept
// under the longer place must go all the same.
test.each<[place: string, request: string, ...args: unknown[]]>([
  [`own-notes:${ID}`, 'library.editYourNotes', ID, 'Typed'],
  [`person-notes:${ID}`, 'people.update', ID, { notes: 'Typed' }],
  [`automation-instructions:${ID}`, 'automations.update', ID, { prompt: 'Typed' }],
  [`refused-automation:${ID}`, 'automations.create', AUTOMATION],
  ['instructions:chat', 'account.instructions.set', 'chat', 'Typed'],
  ['vocabulary:Typed', 'account.vocabulary.add', 'Typed'],
])('the next page gets %s back until the back end has it', async (place, ...request) => {
  let answer = async (): Promise<unknown> => {
    throw new Error('Offline');
  };
  // Passed as a closure, since `answer` is reassigned below; handing over `answer` itself would
  // fix the first, failing one.
  const { keep, save, left } = core(() => answer());
  await keep(place, 'Typed');
  await expect(save(...request)).rejects.toThrow('Offline');
  answer = async () => ({ ok: false });
  await save(...request);
  expect(await left()).toEqual([place]);
  answer = async () => ({ ok: true });
  await save(...request);
  expect(await left()).toEqual([]);
});

test('notes that were emptied wait until that is saved, whatever else is changed meanwhile', async () => {
  const { keep, save, left } = core(async () => ({ ok: true }));
  await keep(`person-notes:${ID}`, '');
  // The change has no `notes`, so its text is undefined and `letGo` is not called.
  await save('people.update', ID, { displayName: 'Ken' });
  expect(await left()).toHaveLength(1);
  // Null notes count as the empty text, which matches what was kept.
  await save('people.update', ID, { notes: null });
  expect(await left()).toEqual([]);
});
