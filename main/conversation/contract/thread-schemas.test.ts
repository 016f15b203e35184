/*
 * Runs sample records through the message, envelope, check and history schemas and compares which
 * ones pass. Each table row pairs a schema with records it must accept and near copies that it
 * must refuse, so a refusal can be traced to the one field that changed. The samples are spread
 * from a few shared base records, and one test body parses both lists.
 */
import { expect, test } from 'vitest';
import type { z } from 'zod';
import type { StoredRecord } from '../../base/values/stored-values.ts';
import {
  AgentMessageSchema,
  CheckConditionSchema,
  NorivaMessageSchema,
  SendMessageArgumentsSchema,
  SendThreadMessageSchema,
  ThreadEnvelopeSchema,
  ThreadHistoryPageSchema,
} from './thread-schemas.ts';

/**
 * Has the version 7 shape, so the same value fits fields that ask for a plain UUID and those that
 * ask for version 7.
 */
const id = '0198c5a0-0000-7000-8000-000000000001';
/**
 * Sits between two limits: too long for an ordinary message, yet within the longer limit for
 * replies among threads.
 */
const long = 'a'.repeat(3000);
const sent = { to: [id], text: long, reply_to: id };
const posted = { messageId: id, conversationId: id, taskId: 't', needsReply: false, text: 'Hi' };
const message = { ...posted, kind: 'message' };
const end = { ...posted, kind: 'end', outcome: 'failed' };
const envelope = { messageId: id, source: id, to: [{ new: 'codex' }], delivery: 'wake', cause: id, hop: 0 };
const check = { command: 'npm test', about: 'Tests' };

// The columns are the title, the schema, the accepted records and the refused ones. A row that
// changes two fields at once would no longer show which rule refused it.
test.each<[string, z.ZodType, StoredRecord[], StoredRecord[]]>([
  [
    'a long text goes only to threads that are answered',
    SendMessageArgumentsSchema,
    [sent, { to: ['noriva'], text: 'Hi' }],
    [
      { ...sent, to: ['origin'] },
      { ...sent, to: [id, 'noriva'] },
      { ...sent, reply_to: undefined },
    ],
  ],
  [
    'a thread may write at length, and not to the product AI',
    SendThreadMessageSchema,
    [
      { to: ['origin'], text: long },
      { to: [{ new: 'codex' }], text: 'Hi' },
    ],
    [
      { to: ['noriva'], text: 'Hi' },
      { to: Array.from({ length: 6 }, () => id), text: 'Hi' },
    ],
  ],
  [
    'an end has an outcome and a message has words',
    AgentMessageSchema,
    [message, end, { ...end, text: '' }, { ...message, needsReply: true }],
    [
      { ...end, outcome: undefined },
      { ...end, needsReply: true },
      { ...message, outcome: 'failed' },
      { ...message, text: '' },
      { ...message, text: long },
      { ...message, needsReply: true, resolves: id },
    ],
  ],
  [
    'a check runs between each minute and each day',
    CheckConditionSchema,
    [60, 86_400].map((every) => ({ check: { ...check, every } })),
    [59, 86_401, 60.5].map((every) => ({ check: { ...check, every } })),
  ],
  [
    'a thread names itself as author, and nobody else does',
    ThreadEnvelopeSchema,
    [
      { ...envelope, authorKind: 'user' },
      { ...envelope, authorKind: 'thread', author: { sessionId: id, provider: 'codex' } },
    ],
    [
      { ...envelope, authorKind: 'thread' },
      { ...envelope, authorKind: 'user', author: { sessionId: id, provider: 'codex' } },
    ],
  ],
  ['a page is before or after', ThreadHistoryPageSchema, [{ before: id }, {}], [{ before: id, after: id }]],
  [
    'a message of the product AI rests on notes or nothing',
    NorivaMessageSchema,
    [{ messageId: id, author: 'noriva', conversationId: id, text: 'Hi', replyBasis: 'notes' }],
    [
      { messageId: id, author: 'noriva', conversationId: id, text: 'Hi', replyBasis: 'memory' },
      { messageId: id, author: 'noriva', conversationId: id, text: 'a'.repeat(2001) },
    ],
  ],
])('%s', (_, schema, accepted, refused) => {
  const passes = (value: StoredRecord) => schema.safeParse(value).success;
  // Comparing the leftovers with an empty list makes a failure print the records that went wrong.
  expect(accepted.filter((value) => !passes(value))).toEqual([]);
  expect(refused.filter(passes)).toEqual([]);
});
