import { afterEach, expect, test } from 'vitest';
import type { ConversationStarted } from '../../../main/agents/threads/conversation-start.ts';
import { forgetDrafts, writeDraft } from '../../composer/draft/draft-store.ts';
import { recipientAttempt } from '../../composer/sending/send-attempts.ts';
import { fakeBridge, later } from '../../kit/page.fixture.ts';
import { type ChatOrigin, chatDeliveries } from './chat-deliveries.ts';

afterEach(forgetDrafts);

const CLAUDE = { kind: 'new', provider: 'claude', name: 'Claude' } as const;

function setUp(more: (shown: string[]) => Partial<ChatOrigin> = () => ({})) {
  const start = later<ConversationStarted>();
  const bridge = fakeBridge({
    'agents.startThread': () => start.promise,
    'agents.createConversation': () => start.promise,
    'agents.send': () => ({}),
    'chat.send': () => ({}),
  });
  const shown: string[] = [];
  const ids = recipientAttempt({ messages: new Map(), recipients: new Map() }, 'claude', 'words');
  ids.threadIs('planned');
  const deliveries = chatDeliveries({
    api: bridge.api,
    chatId: 'chat',
    draftKey: 'k',
    isNewTopic: false,
    proposalsOn: true,
    isPaired: true,
    openBeside: (id) => shown.push(`beside ${id}`),
    onCloseThread: (id) => shown.push(`closed ${id}`),
    ...more(shown),
  });
  return { ...bridge, ...deliveries, start, shown, ids };
}

test('a new thread opens at once as a child of the chat, and not again under its lasting id', async () => {
  const { onStart, ids, shown, start, tell, callsOf } = setUp();
  const started = onStart(CLAUDE, 'Run the tests', ids, []);
  expect(shown).toEqual(['beside planned']);
  tell('chatRenamed', { from: 'planned', to: 'lasting' });
  start.answer({ sessionId: 'lasting' });
  expect(await started).toEqual({ sessionId: 'lasting' });
  expect(shown).toEqual(['beside planned']);
  expect(callsOf('agents.startThread')).toMatchObject([
    [{ parent: 'chat', id: 'planned', words: 'Run the tests' }],
  ]);
});

test('a start that fails closes what it opened', async () => {
  const { onStart, ids, shown, start } = setUp();
  const started = onStart(CLAUDE, 'Run the tests', ids, []);
  start.fail(new Error('Refused'));
  await expect(started).rejects.toThrow('Refused');
  expect(shown).toEqual(['beside planned', 'closed planned']);
});

test.each<[string, (shown: string[]) => Partial<ChatOrigin>, string[]]>([
  ['under another id than planned', () => ({}), ['beside planned', 'beside made']],
  ['on a computer that is not paired', () => ({ isPaired: false }), ['beside made']],
  ['from a blank page', (shown) => ({ openAsPage: (id) => shown.push(`page ${id}`) }), ['page made']],
])('a thread that is made %s opens once it is there', async (_, more, expected) => {
  const { onStart, ids, shown, start } = setUp(more);
  start.answer({ sessionId: 'made' });
  await onStart(CLAUDE, 'Run the tests', ids, []);
  expect(shown).toEqual(expected);
  expect(ids.thread()).toBe('made');
});

test.each<[string, (shown: string[]) => Partial<ChatOrigin>]>([
  ['on a page', (shown) => ({ openAsPage: (id) => shown.push(`opened ${id}`) })],
  ['in a pane', (shown) => ({ openBeside: (id) => shown.push(`opened ${id}`) })],
])('a new topic %s gives its place to the thread, unless somebody writes on in it', async (_, place) => {
  const { onStart, onSendThread, ids, shown, start } = setUp((shown) => ({
    isNewTopic: true,
    onTopic: (id) => shown.push(`chat ${id}`),
    ...place(shown),
  }));
  const thread = { kind: 'thread', sessionId: 'there', title: 'Berths' } as const;
  async function send() {
    await onStart(CLAUDE, 'Run the tests', ids, []);
    await onSendThread({ ...thread, provider: 'claude' }, 'Run the tests', ids, []);
    await onSendThread({ ...thread, provider: 'noriva' }, 'Run the tests', ids, []);
    return shown.splice(0);
  }
  start.answer({ sessionId: 'made' });
  writeDraft('k', 'Run the tests');
  expect(await send()).toEqual(['opened made', 'opened there', 'chat there']);
  writeDraft('k', 'Run the tests\nThen call El');
  expect(await send()).toEqual([]);
});

test.each<[string, Partial<ChatOrigin>, string[]]>([
  ['beside a chat', {}, ['beside made']],
  ['beside a new topic', { isNewTopic: true, openAsPage: () => {} }, ['beside made']],
  ['in no place that the room will take', { isNewTopic: true }, []],
])('a thread that is made for a message to several opens %s', async (_, more, expected) => {
  const { onCreate, ids, shown, start } = setUp(() => more);
  start.answer({ sessionId: 'made' });
  await onCreate(CLAUDE, ids, 'room');
  expect(shown).toEqual(expected);
});

test('the product AI gets no thread from its own chat', async () => {
  const { onStart, onCreate, ids, calls } = setUp();
  const noriva = { kind: 'new', provider: 'noriva', name: 'Noriva' } as const;
  expect([await onStart(noriva, 'Hello', ids, []), await onCreate(noriva, ids), calls]).toEqual([
    false,
    false,
    [],
  ]);
});
