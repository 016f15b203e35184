import { expect, onTestFinished, test, vi } from 'vitest';
import type { ChatQueue } from '../../../main/chat/chat-queue.ts';
import type { ChatSteer } from '../../../main/chat/chat-turn.ts';
import { forgetDrafts, readDraft } from '../../composer/draft/draft-store.ts';
import { fakeBridge, later, settle } from '../../kit/page.fixture.ts';
import type { PendingChatTurn } from '../state/chat-turns.ts';
import { createNorivaChat } from '../state/noriva-chat.ts';
import { createQueueActions } from './queue-actions.ts';
import { createQueueReader } from './queue-reader.ts';
import { queuedRowsOf, queuedTask } from './queued-rows.ts';
import { withSteer } from './steers.ts';

const queueOf = (version: number, ...tasks: string[]): ChatQueue => ({
  sessionId: 'chat',
  version,
  waiting: tasks.map((taskId) => ({ taskId, ring: false, resume: false })),
});

test('changes during a read cause one more, and an older queue never comes back', async () => {
  const reads: ReturnType<typeof later<ChatQueue>>[] = [];
  const { api, tell } = fakeBridge({ 'chat.queue': () => reads[reads.push(later()) - 1]?.promise });
  const reader = createQueueReader(api, 'chat');
  reader.follow();
  for (let change = 0; change < 5; change++) tell('chatQueueChanged', { sessionId: 'chat' });
  reads[0]?.answer(queueOf(4, 'a'));
  await settle();
  reads[1]?.answer(queueOf(3));
  await settle();
  tell('chatQueueChanged', { sessionId: 'other' });
  expect(reads).toHaveLength(2);
  expect(reader.shown.get()).toMatchObject(queueOf(4, 'a'));
});

test('a queue that could not be read is read again by itself, while somebody looks at it', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const answers = [queueOf(1, 'a'), undefined, undefined, queueOf(2)];
  const { api, tell, callsOf } = fakeBridge({
    'chat.queue': async () => answers.shift() ?? Promise.reject(new Error('Quarro API 503')),
  });
  const reader = createQueueReader(api, 'chat');
  const leave = reader.follow();
  await vi.advanceTimersByTimeAsync(0);
  tell('chatQueueChanged', { sessionId: 'chat' });
  await vi.advanceTimersByTimeAsync(20_000);
  expect(reader.shown.get()).toMatchObject(queueOf(2));
  tell('chatQueueChanged', { sessionId: 'chat' });
  await vi.advanceTimersByTimeAsync(0);
  leave();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(callsOf('chat.queue')).toHaveLength(5);
});

test('a message that begins keeps its row until another one does', () => {
  const reader = createQueueReader(fakeBridge().api, 'chat');
  const rows = () => reader.shown.get()?.rows.map(({ taskId }) => taskId);
  reader.accept({ ...queueOf(1, 'b', 'c'), active: 'a' });
  reader.accept({ ...queueOf(2, 'c'), active: 'b' });
  reader.accept({ ...queueOf(3, 'c', 'd'), active: 'b' });
  expect(rows()).toEqual(['b', 'c', 'd']);
  reader.accept({ ...queueOf(4, 'd'), active: 'c' });
  expect(rows()).toEqual(['c', 'd']);
  reader.accept(queueOf(5));
  expect(rows()).toEqual([]);
});

test.each([
  ['was taken out comes back', 'removed', 'Say two', 0],
  ['has run stays where it is', 'ran', '', 1],
] as const)('a message whose withdrawal got no answer and that %s', async (_, outcome, words, rows) => {
  vi.stubGlobal('window', new EventTarget());
  onTestFinished(forgetDrafts);
  const answers = [undefined, undefined, outcome];
  const { api, callsOf } = fakeBridge({
    'chat.remove': async () => answers.shift() ?? Promise.reject(new Error('fetch failed')),
    'chat.send': () => ({ sessionId: 'chat', taskId: 'b' }),
  });
  const chat = createNorivaChat(api, () => {});
  await chat.send('chat', 'Say two', { inputId: 'b', queued: true });
  const refresh = vi.fn();
  const act = createQueueActions({ api, chat, chatId: 'chat', draftKey: 'k', refresh, readLater() {} });
  const [row] = queueOf(1, 'b').waiting;
  if (row) await act.withdraw({ ...row, text: 'Say two' });
  expect(refresh).toHaveBeenCalledOnce();

  await act.findLost(queueOf(1, 'b'));
  expect(callsOf('chat.remove')).toHaveLength(1);
  // The line breaks again, and two places show the chat.
  await act.findLost(queueOf(2));
  expect([readDraft('k').text, chat.turns.get().behind.length]).toEqual(['', 1]);
  await Promise.all([act.findLost(queueOf(2)), act.findLost(queueOf(2))]);
  await act.findLost(queueOf(3));
  expect([readDraft('k').text, chat.turns.get().behind.length]).toEqual([words, rows]);
});

test('a message that runs in spite of its withdrawal is let be, also once it was stopped', async () => {
  vi.stubGlobal('window', new EventTarget());
  onTestFinished(forgetDrafts);
  // A stopped message is told as one that was taken out.
  const answers = [undefined, undefined, 'removed'];
  const { api } = fakeBridge({
    'chat.remove': async () => answers.shift() ?? Promise.reject(new Error('fetch failed')),
  });
  const chat = createNorivaChat(api, () => {});
  const act = createQueueActions({ api, chat, chatId: 'chat', draftKey: 'k', refresh() {}, readLater() {} });
  await act.withdraw({ taskId: 'b', text: 'Say two', ring: false, resume: false });
  await act.findLost({ ...queueOf(1), active: 'b' });
  await act.findLost(queueOf(2));
  await act.findLost(queueOf(3));
  expect(readDraft('k').text).toBe('');
});

test('a removal that nobody answers is asked for once at a time, and again although nothing else changes', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('window', new EventTarget());
  onTestFinished(forgetDrafts);
  onTestFinished(() => void vi.useRealTimers());
  const removals: ReturnType<typeof later<string>>[] = [];
  const { api, tell } = fakeBridge({
    'chat.queue': () => queueOf(1),
    'chat.remove': () => removals[removals.push(later()) - 1]?.promise,
    'chat.send': () => ({ sessionId: 'chat', taskId: 'b' }),
  });
  const reader = createQueueReader(api, 'chat');
  // A pane hears the replies to its own messages alone.
  const places = [createNorivaChat(api, () => {}), createNorivaChat(api, () => {})].map((chat) => ({
    chat,
    act: createQueueActions({ ...reader, api, chat, chatId: 'chat', draftKey: 'k' }),
  }));
  const [middle, pane] = places;
  await pane?.chat.send('chat', 'Say two', { inputId: 'b', queued: true });
  const withdrawal = pane?.act.withdraw({ taskId: 'b', text: 'Say two', ring: false, resume: false });
  await vi.advanceTimersByTimeAsync(0);
  removals[0]?.fail(new Error('fetch failed'));
  await withdrawal;

  onTestFinished(reader.shown.subscribe(() => void middle?.act.findLost(reader.shown.get() ?? queueOf(1))));
  onTestFinished(reader.follow());
  for (let change = 0; change < 5; change++) {
    tell('chatQueueChanged', { sessionId: 'chat' });
    await vi.advanceTimersByTimeAsync(1_000);
  }
  expect(removals).toHaveLength(2);
  removals[1]?.fail(new Error('fetch failed'));
  await vi.advanceTimersByTimeAsync(10_000);
  expect(removals).toHaveLength(3);

  const inPane = pane?.act.findLost(queueOf(1));
  for (const removal of removals) removal.answer('removed');
  await inPane;
  expect([readDraft('k').text, pane?.chat.turns.get().behind]).toEqual(['Say two', []]);
});

test('after what has begun come the rows of the server, then what goes by itself, and last what failed', () => {
  const own = (taskId: string, more: Partial<PendingChatTurn>): PendingChatTurn => ({
    key: taskId,
    taskId,
    status: 'queued',
    text: '',
    startedAt: '',
    ...more,
  });
  const replyTo = { messageId: 'm', author: 'noriva', excerpt: 'Tea?' };
  const behind = [
    own('refused', { status: 'failed', refused: true }),
    own('kept', { status: 'failed' }),
    own('offline', { status: 'failed', goesAgain: true }),
    own('next', { status: 'running' }),
    own('leaving', { status: 'sending' }),
    own('listed', { replyTo }),
  ];
  const queue = queueOf(1, 'shown', 'listed');
  const act = { retry() {}, dismiss() {} };
  const rows = queuedRowsOf({ ...queue, rows: queue.waiting }, behind, 'shown', act);
  expect(rows.map(queuedTask)).toEqual(['next', 'listed', 'offline', 'leaving', 'refused', 'kept']);
  expect(rows).toMatchObject([
    { onItsWay: undefined },
    { kind: 'waiting', replyTo },
    { goesAgain: true },
    { onItsWay: 'sending' },
    { onDismiss: expect.any(Function) },
    { onDismiss: undefined },
  ]);
});

test.each([
  ['without a revision changes nothing', { state: 'taken' }, { state: 'pending', rev: 2 }],
  [
    'of the same revision only fills in',
    { state: 'taken', rev: 2, ring: true },
    { state: 'pending', ring: true },
  ],
  [
    'of a higher one replaces it, and keeps its time',
    { state: 'taken', rev: 3 },
    { state: 'taken', at: 'noon' },
  ],
] as const)('a steer %s', (_, news, expected) => {
  const steer: ChatSteer = { sessionId: 'chat', taskId: 'a', into: 'run', seq: 1, state: 'pending' };
  const held = new Map([['a', { ...steer, rev: 2, at: 'noon' }]]);
  expect(withSteer(held, { ...steer, ...news }).get('a')).toMatchObject(expected);
});
