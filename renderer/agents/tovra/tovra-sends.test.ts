import { expect, test, vi } from 'vitest';
import type { ChatTurnUpdate } from '../../../main/chat/chat-turn.ts';
import type { TovraMessage } from '../../../main/conversation/threads/tovra.ts';
import { type Answers, fakeBridge, later } from '../../kit/page.fixture.ts';
import { retryOf, shownSends } from './tovra-rules.ts';
import { createTovraSends } from './tovra-sends.ts';

/** Each message's task is named by its words. */
function pane(answers: Answers = {}) {
  const bridge = fakeBridge({ 'chat.send': (_: string, taskId: string) => ({ taskId }), ...answers });
  const told = { onEnded: vi.fn(), giveBack: vi.fn() };
  const sends = createTovraSends({ chat: bridge.api.chat, sessionId: 'tovra', giveBack: told.giveBack });
  return {
    ...sends,
    ...told,
    callsOf: bridge.callsOf,
    leave: sends.watch(told.onEnded),
    shown: (saved: TovraMessage[] = []) => shownSends(sends.sent.get(), saved),
    update: (taskId: string, update: Pick<ChatTurnUpdate, 'status'> & Partial<ChatTurnUpdate>) =>
      bridge.tell('chatTurn', { taskId, sessionId: 'tovra', text: '', ...update }),
  };
}

const said = (kind: 'user' | 'tovra', id: string, taskId = 'one'): TovraMessage => ({
  kind,
  id,
  taskId,
  text: id,
  createdAt: '',
});
const failed = (code: string): TovraMessage => ({ kind: 'failed', id: code, code, createdAt: '' });

test('a reply that overtakes the send’s answer is followed, and gives way to its saved pieces one by one', async () => {
  const answer = later();
  const { send, update, shown, onEnded } = pane({ 'chat.send': () => answer.promise });
  const messages = ['Hello', 'Again'].map((id) => ({ id, text: id }));
  const sending = send('one');
  update('one', { status: 'completed', messages });
  update('of another chat', { status: 'completed' });
  answer.answer({ taskId: 'one' });
  await sending;

  expect(onEnded).toHaveBeenCalledOnce();
  expect(shown()).toMatchObject([{ asked: 'one', replies: messages, working: undefined }]);
  const saved = [said('user', 'one'), said('tovra', 'Hello')];
  expect(shown(saved)).toMatchObject([{ asked: undefined, replies: [{ id: 'Again' }] }]);
  expect(shown([...saved, said('tovra', 'Again')])).toEqual([]);
});

test('a message waits behind the one before, and is cancelled unless its reply has begun', async () => {
  const stop = (taskId: string) => (taskId === 'two' ? Promise.reject(new Error('Begun')) : undefined);
  const { send, cancel, update, shown } = pane({ 'chat.stop': stop });
  const waiting = () => shown().map(({ asked, waiting }) => [asked, waiting]);
  for (const words of ['one', 'two', 'three']) await send(words);
  for (const { entry } of shown().slice(1)) await cancel(entry.key);
  expect(waiting()).toEqual([
    ['one', false],
    ['two', true],
  ]);
  update('one', { status: 'completed' });
  expect(waiting()[1]).toEqual(['two', false]);
});

test.each([
  [{ errorCode: 'tovra_unavailable' }, 'Settings › Noriva AI › Agents › Tovra', true],
  [{ errorCode: 'tovra_outcome_unknown' }, 'may have received this', false],
  [{ error: 'Not taken.', refused: true }, 'Not taken.', true],
  [{ error: 'Not taken.', errorCode: 'invalid_message', refused: true }, "couldn't take that message", true],
  [{ error: 'It goes again.', goesAgain: true }, 'It goes again.', false],
])('after %o it says “%s”; another try: %s', async (failure, words, retryable) => {
  const { send, update, shown } = pane();
  await send('one');
  update('one', { status: 'failed', ...failure });
  expect(shown()).toMatchObject([{ failure: expect.stringContaining(words), retryable }]);
});

test('a refused message is tried again in its place, and given back once when the pane goes', async () => {
  const { send, shown, leave, giveBack } = pane({ 'chat.send': () => Promise.reject(new Error('No room.')) });
  await send('one');
  await send('one', shown()[0]?.entry.key);
  expect(shown()).toMatchObject([{ asked: 'one', failure: 'No room.', retryable: true }]);
  expect(giveBack).not.toHaveBeenCalled();

  const refusedLater = send('two');
  leave();
  await refusedLater;
  expect(giveBack.mock.calls).toEqual([['one'], ['two']]);
});

test('a refused message that still shows when the window closes is given back too', async () => {
  const { send, returnRefused, leave, giveBack } = pane({
    'chat.send': () => Promise.reject(new Error('No room.')),
  });
  await send('one');
  returnRefused();
  leave();
  expect(giveBack.mock.calls).toEqual([['one']]);
});

test('a message that is refused after the pane has gone is given back, and one that ran is not', async () => {
  const { send, update, leave, giveBack } = pane();
  for (const words of ['one', 'two']) await send(words);
  leave();
  update('one', { status: 'running' });
  for (const words of ['one', 'two']) update(words, { status: 'failed', refused: true });
  expect(giveBack.mock.calls).toEqual([['two']]);
});

test('what is on its way while nobody looks is there for whoever comes back', async () => {
  const { send, update, leave, watch, shown, onEnded } = pane();
  for (const words of ['one', 'two', 'three']) await send(words);
  leave();
  update('one', { status: 'running', messages: [{ id: 'Hello', text: 'Hello' }] });
  update('two', { status: 'failed', error: 'Offline.', goesAgain: true });
  update('three', { status: 'completed' });
  const back = watch(onEnded);
  expect(shown()).toMatchObject([
    { asked: 'one', replies: [{ id: 'Hello' }] },
    { asked: 'two', failure: 'Offline.' },
    { asked: 'three' },
  ]);
  for (const words of ['one', 'two']) update(words, { status: 'completed' });
  expect(onEnded).toHaveBeenCalledTimes(2);
  back();
  expect(shown()).toEqual([]);
});

test('what is on its way when its author signs out is nothing to whoever comes next', async () => {
  const { send, update, leave, forget, shown, giveBack } = pane();
  await send('one');
  const refusedLater = send('two');
  leave();
  forget();
  update('one', { status: 'failed', refused: true });
  await refusedLater;
  expect([shown(), giveBack.mock.calls]).toEqual([[], []]);
});

test('a refused message is kept by the core until its words are sent anew or given back', async () => {
  const { send, update, shown, leave, callsOf } = pane();
  for (const words of ['one', 'two']) {
    await send(words);
    update(words, { status: 'failed', error: 'Not taken.', refused: true });
  }
  expect(callsOf('chat.remove')).toEqual([]);
  await send('three', shown()[0]?.entry.key);
  expect(callsOf('chat.remove')).toEqual([['tovra', 'one']]);
  leave();
  expect(callsOf('chat.remove')).toEqual([
    ['tovra', 'one'],
    ['tovra', 'two'],
  ]);
});

test.each([
  [[said('user', 'first'), said('user', 'last'), failed('tovra_link_failed')], 'last'],
  [[said('user', 'last'), failed('tovra_no_reply')], undefined],
  [[said('user', 'last'), failed('tovra_link_failed'), said('tovra', 'Here now')], undefined],
  [[failed('tovra_link_failed')], undefined],
])('only a last failure that Tovra never saw is sent again (%#)', (messages, words) => {
  expect(retryOf(messages)).toBe(words);
});
