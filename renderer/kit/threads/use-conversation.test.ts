/*
 * Checks that a thread whose id is only a pending one is read from its computer, using what the
 * read cache remembers of it. The hook runs in a component rendered to a string, which hands the
 * reader's promise to a spy.
 */
import { createElement } from 'react';
import { renderToString } from 'react-dom/server';
import { expect, test, vi } from 'vitest';
import { pendingThreadId } from '../../../main/conversation/threads/agent-providers.ts';
import { ApiContext, MemoryContext } from '../api.tsx';
import { createReadCache, remember } from '../data/read-cache.ts';
import { fakeBridge } from '../page.fixture.ts';
import { conversationKey, useConversationReader } from './use-conversation.ts';

function Changes({ sessionId, onRead }: { sessionId: string; onRead: (read: unknown) => void }) {
  onRead(useConversationReader()(sessionId));
  return null;
}

test('a thread without a session is read where its own pane reads it', async () => {
  const sessionId = pendingThreadId('thread 1');
  const thread = { deviceId: 'mac', workspaceId: 'folder', provider: 'claude', title: 'Fonts' };
  const answer = { ...thread, sessionId, pending: true, messages: ['newer'] };
  const { api, calls } = fakeBridge({ 'agents.readComputerThread': () => answer });
  const memory = createReadCache();
  // The remembered copy supplies the device, folder and provider for the call. Its empty
  // `messages` tell it apart from the fresh answer.
  remember(memory, conversationKey(sessionId), { ...answer, messages: [] });
  const onRead = vi.fn();
  const changes = createElement(Changes, { sessionId, onRead });
  renderToString(
    createElement(ApiContext, { value: api }, createElement(MemoryContext, { value: memory }, changes)),
  );
  // The reader was called during the render, so its promise is already the spy's first argument.
  expect(await onRead.mock.calls[0]?.[0]).toBe(answer);
  expect(calls).toEqual([
    ['agents.readComputerThread', expect.objectContaining({ ...thread, threadId: 'thread 1' })],
  ]);
});
