import { expect, test } from 'vitest';
import type { SessionEvent } from '../../conversation/events/session-event.ts';
import { createReply } from './reply.ts';

const TASK = '0198c0de-0000-7000-8000-000000000001';
const FILE = '0198c0de-0000-7000-8000-00000000000f';

const event = (id: string, text: string, more: Partial<SessionEvent> = {}): SessionEvent => ({
  id,
  author: 'model',
  timestamp: '',
  invocationId: 'run',
  content: { role: 'model', parts: [{ text: 'hm', thought: true }, { text }] },
  ...more,
  customMetadata: { queueTaskId: TASK, ...more.customMetadata },
});
const piece = (id: string, text: string) => event(id, text, { partial: true });

function shownAfter(events: SessionEvent[]) {
  const reply = createReply();
  for (const each of events) {
    reply.take(each);
    // What is kept ready between two chunks must not go stale.
    reply.shown();
  }
  return reply.shown();
}

test.each<[string, SessionEvent[], string, string[], [number, number, boolean][]]>([
  ['still streams', [piece('a', 'Hel'), piece('a', 'lo')], 'Hello', ['a'], [[0, 5, false]]],
  [
    'is closed by its whole',
    [piece('a', 'Hel'), piece('a', 'lo'), event('a', 'Hello')],
    'Hello',
    ['a'],
    [[0, 5, true]],
  ],
  [
    'comes in two responses',
    [event('a', 'One'), event('b', '二つ')],
    'One\n\n二つ',
    ['a', 'b'],
    [[0, 7, true]],
  ],
  [
    'goes on after a whole one',
    [event('a', 'One'), piece('b', 'Two')],
    'One\n\nTwo',
    ['a', 'b'],
    [[0, 8, false]],
  ],
  ['has pieces without ids', [piece('', 'Hel'), piece('', 'lo')], 'Hello', ['unsaved-0'], [[0, 5, false]]],
  [
    'is cut short by the allowance',
    [piece('a', 'Hel'), event('b', 'Used up', { customMetadata: { usageStopped: 'budget_exhausted' } })],
    'Hel\n\nUsed up',
    ['a', 'b'],
    [[0, 3, false]],
  ],
  [
    'fails and is tried again',
    [
      piece('a', 'Hel'),
      event('a', 'Hel', { errorCode: 'x' }),
      event('b', 'Hello', { invocationId: 'again' }),
    ],
    'Hel\n\nHello',
    ['a', 'b'],
    [
      [0, 3, false],
      [5, 10, true],
    ],
  ],
  ['names no task', [event('a', 'Hello', { customMetadata: { queueTaskId: 'q1' } })], 'Hello', ['a'], []],
  [
    'is followed by a failure of nobody',
    [event('a', 'Hello'), event('b', '', { errorCode: 'x', customMetadata: { queueTaskId: undefined } })],
    'Hello',
    ['a'],
    [[0, 5, false]],
  ],
])('a reply that %s', (_, events, text, messages, ranges) => {
  const shown = shownAfter(events);
  expect(shown.text).toBe(text);
  expect(shown.messages?.map(({ id }) => id)).toEqual(messages);
  expect(shown.answerRanges?.map(({ start, end, complete }) => [start, end, complete])).toEqual(ranges);
});

test('what was shown stays as it was when the reply goes on', () => {
  const reply = createReply();
  reply.take(piece('a', 'Hel'));
  const shown = reply.shown();
  const copy = structuredClone(shown);
  reply.take(piece('a', 'lo'));
  reply.take(event('a', 'Hello'));
  expect(shown).toEqual(copy);
});

test('cards and files keep their first place and show their latest state', () => {
  const ask = (functionCallId: string, status: string) => ({
    type: 'ask',
    functionCallId,
    status,
    ask: { prompt: 'Send?', options: ['Yes'] },
  });
  const bring = (customMetadata: SessionEvent['customMetadata'], partial = false) =>
    event('a', '', { customMetadata, partial });
  const { approvals, artifacts } = shownAfter([
    bring({ requestedAuthorizations: [ask('one', 'pending'), ask('two', 'pending')] }),
    bring({
      artifacts: [
        { fileId: FILE, filename: 'a.md', version: 1 },
        { fileId: 'no id', filename: 'b.md' },
      ],
    }),
    bring({
      requestedAuthorizations: [ask('one', 'answered')],
      artifacts: [{ fileId: FILE, filename: 'a.md', version: 2 }],
    }),
    bring(
      { requestedAuthorizations: [ask('three', 'pending')], artifacts: [{ fileId: FILE, filename: 'c.md' }] },
      true,
    ),
  ]);
  expect(approvals?.map(({ functionCallId, status }) => `${functionCallId} ${status}`)).toEqual([
    'one answered',
    'two pending',
  ]);
  expect(artifacts).toEqual([{ fileId: FILE, filename: 'a.md', version: 2 }]);
});
