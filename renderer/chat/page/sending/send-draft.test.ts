import { expect, test, vi } from 'vitest';
import type { SentDraft } from '../../../composer/chat-composer/deliver-draft.ts';
import { QUOTE, todo } from '../../../composer/draft/draft.fixture.ts';
import { type DraftSender, sendDraft } from './send-draft.ts';

const quote = { ...QUOTE, conversationId: undefined };

function setUp(more: Partial<DraftSender> = {}) {
  const send = vi.fn<DraftSender['send']>(async () => {});
  const onTopic = vi.fn();
  const sender = { send, onTopic, inputId: 'input', chatId: 'chat', ...more };
  const write = (text: string, draft: Partial<SentDraft>) =>
    sendDraft(text, { words: text, items: [], ...draft }, { ...sender, target: sender.chatId });
  return { send, onTopic, write };
}

test('a reply shows its quote at once', async () => {
  const { send, write } = setUp();
  await write('Why?', { quote });
  expect(send.mock.lastCall?.[2]?.replyTo).toEqual({ messageId: 'm1', author: 'claude', excerpt: 'Done' });
});

test('a reply with a to-do goes as a composition', async () => {
  const { send, write } = setUp();
  await write('Do it', { quote, items: [todo('rope')] });
  expect(send.mock.lastCall?.[2]).toMatchObject({
    replyTo: undefined,
    composition: { quotes: [{ sessionId: 'chat', messageId: 'm1' }] },
  });
});

test.each([
  ['with words', '@[todo:rope-id] By Friday', ['rope'], [['its chat', 'By Friday']], []],
  ['alone', '@[todo:rope-id]', ['rope'], [], [['its chat']]],
  ['beside another', 'Both', ['rope', 'tar'], [[undefined, 'Both']], []],
])('a to-do from a new topic, %s', async (_, text, todos, sent, shown) => {
  const { send, onTopic, write } = setUp({
    chatId: undefined,
    onStartTodo: async () => ({ sessionId: 'its chat' }),
  });
  await write(text, { items: todos.map(todo) });
  expect(send.mock.calls.map(([to, message]) => [to, message])).toEqual(sent);
  expect(onTopic.mock.calls).toEqual(shown);
});
