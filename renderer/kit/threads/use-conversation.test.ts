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

test('of a thread without a session, others show what its pane has read', async () => {
  const { api, calls } = fakeBridge();
  const memory = createReadCache();
  const sessionId = pendingThreadId('thread 1');
  const thread = { sessionId, provider: 'claude', messages: [] };
  remember(memory, conversationKey(sessionId), thread);
  const onRead = vi.fn();
  const changes = createElement(Changes, { sessionId, onRead });
  renderToString(
    createElement(ApiContext, { value: api }, createElement(MemoryContext, { value: memory }, changes)),
  );
  expect(await onRead.mock.calls[0]?.[0]).toBe(thread);
  expect(calls).toEqual([]);
});
