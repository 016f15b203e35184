import { expect, test } from 'vitest';
import { readAll } from '../../base/values/stored-values.ts';
import { queueTask } from '../../conversation/events/chat-queue-task.ts';
import { chatQueueOf } from './queue-view.ts';

const payload = { message: 'Hello' };
const composition = {
  parts: [{ kind: 'text', text: 'Why?' }],
  quotes: [{ messageId: 'm1', author: 'Claude', text: 'It is slow.' }],
};

test.each<[string, object, object[]]>([
  ['a message', { payload }, [{ text: 'Hello', again: {} }]],
  ['an ended one', { payload, status: 'failed' }, []],
  [
    'a voice note on its way',
    { payload, status: 'uploading', source: 'ring' },
    [{ preparing: 'receiving', ring: true }],
  ],
  ['one without words yet', { type: 'audio_transcription' }, [{ preparing: 'transcribing' }]],
  ['the answer to a card', { payload: { ...payload, control: {} } }, [{ text: 'Hello', resume: true }]],
  [
    'a steer',
    { payload, steer: { into: 't', seq: 1, state: 'pending' }, steerRev: 2 },
    [{ text: 'Hello', steer: { into: 't', seq: 1 }, steerRev: 2 }],
  ],
  [
    'a message with a quote',
    { payload: { ...payload, sourceThread: { composition }, sourceSessionId: 's', sourceMessageId: 'm2' } },
    [
      {
        text: 'Hello',
        composed: expect.objectContaining({ words: expect.stringContaining('It is slow.') }),
        again: {
          words: 'Why?',
          replyTo: { messageId: 'm1', author: 'claude', excerpt: 'It is slow.' },
          source: { sessionId: 's', messageId: 'm2' },
        },
      },
    ],
  ],
])('the row of %s', (_, task, rows) => {
  const tasks = readAll([{ id: 'a', status: 'queued', ...task }], queueTask);
  expect(chatQueueOf('chat', { version: 1, tasks }).waiting).toEqual(
    rows.map((row) => ({ taskId: 'a', ring: false, resume: false, ...row })),
  );
});
