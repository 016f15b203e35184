import { describe, expect, test } from 'vitest';
import type { StoredRecord } from '../../base/values/stored-values.ts';
import { parseTurn } from './agent-turn.ts';
import { asked, minute, turned } from './log.fixture.ts';
import { replyRatingOf } from './reply-rating.ts';
import { eventText, readEvent, turnVersion } from './session-event.ts';
import { toItem } from './turn-item.ts';

const turn = (task: StoredRecord) => parseTurn(turned('t', minute(0), task));

test('only an agent’s event with a task holds a turn', () => {
  expect(parseTurn(asked('t', minute(0)))).toBeUndefined();
  expect(turn({ provider: 'tovra' })).toBeUndefined();
  expect(turn({ provider: 'acp:My' })).toBeUndefined();
  expect(turn({ taskId: '' })).toBeUndefined();
  expect(turn({ provider: 'acp:my-agent' })).toMatchObject({ provider: 'acp:my-agent' });
});

test.each<[string, StoredRecord, StoredRecord]>([
  ['an unknown status waits', { status: 'cancelled' }, { status: 'queued' }],
  ['a null error is an error', { error: null }, { error: { code: '', message: '', retryable: false } }],
  ['a request counts only while running', { status: 'queued', request: request() }, { status: 'queued' }],
  ['a wait counts only while queued', { status: 'running', wait: limit() }, { status: 'running' }],
  ['a wait keeps a time only', { status: 'queued', wait: limit('soon') }, { status: 'queued', wait: {} }],
  ['no file can be restored', { checkpointed: 0 }, { checkpointed: 0 }],
  ['half a file cannot be restored', { checkpointed: 2.5 }, {}],
  ['an undo of nothing is one', { undone: { files: 0 } }, { undone: { files: 0 } }],
  ['a partial undo skipped something', { undonePartly: { files: 2, skipped: 0, at: minute(1) } }, {}],
])('%s', (_, stored, read) => {
  const expected = { taskId: 't', provider: 'codex', status: 'completed', items: [], text: 'Did t', ...read };
  expect(turn(stored)).toStrictEqual(expected);
});

function request(): StoredRecord {
  return { id: 'r', conversationId: '', kind: 'plan', title: '', payloadHash: '' };
}

function limit(resetsAt?: string): StoredRecord {
  return { reason: 'usage_limit', resetsAt };
}

describe('an item', () => {
  const output = {
    id: `out_${'a'.repeat(22)}`,
    name: 'a.txt',
    mime: '',
    bytes: 0,
    source: 'codex',
    origin: 'created',
    path: 'a/./a.txt',
    sha256: '',
  };
  const read = (fields: StoredRecord) => toItem({ id: '', status: 'completed', ...fields });

  test.each<[string, StoredRecord, StoredRecord | undefined]>([
    ['tool without words', { type: 'tool', tool: { title: '' } }, { tool: { toolKind: 'other', title: '' } }],
    ['tool without a title', { type: 'tool', tool: {}, plan: { entries: [] } }, undefined],
    ['empty plan', { type: 'plan', plan: { entries: [] } }, { plan: { entries: [] } }],
    [
      'plan with a strange entry',
      { type: 'plan', plan: { entries: [{ content: 'a', status: 'failed' }, {}] } },
      { plan: { entries: [{ content: 'a', status: 'pending' }] } },
    ],
    ['empty file', { type: 'output', output: { ...output, state: 'lost' } }, { output }],
    ...['a/b/', 'C:/x', '/x', 'a\\b', '../a', 'a//b', 'a'.repeat(1025)].map(
      (path): [string, StoredRecord, undefined] => [
        `file at ${path.slice(0, 9)}`,
        { type: 'output', output: { ...output, path } },
        undefined,
      ],
    ),
    [
      'notice of files outside',
      { type: 'notice', notice: { code: 'outside', text: '', files: ['a', 3], author: 'noriva' } },
      { notice: { code: 'outside', text: '', files: ['a'] } },
    ],
    [
      'steered notice of a message without words',
      { type: 'notice', notice: { code: 'steered', text: 'Old', message: { composition: { parts: [] } } } },
      { notice: { code: 'steered', text: '' } },
    ],
  ])('%s', (_, stored, expected) => {
    const item = read(stored);
    expect(item).toStrictEqual(expected && { id: '', status: 'completed', type: stored.type, ...expected });
  });

  test('of a tool shows text before terminal before diff, and no diff without counts', () => {
    const diff = { path: 'a', diff: '', added: '3', removed: 0 };
    const content = [{ text: 'a', terminal: { tail: 'b' } }, { terminal: { tail: 'b' }, diff }, { diff }];
    expect(read({ type: 'tool', tool: { title: 'Ran', content } })).toMatchObject({
      tool: { content: [{ text: 'a' }, { terminal: { tail: 'b' } }] },
    });
  });
});

test('the words of an event leave out thoughts and calls', () => {
  const parts = [
    { text: ' a' },
    { text: 'no', thought: true },
    { text: 'b ' },
    { text: 'no', functionCall: {} },
    7,
  ];
  expect(eventText({ parts })).toBe('ab');
  expect(eventText(' hi ')).toBe('hi');
  expect(eventText({ text: ' hi ' })).toBe('hi');
});

test('an event keeps what it holds and loses only fields of a wrong kind', () => {
  const event = { id: 'a', author: 'user', timestamp: 'now', extra: [1] };
  expect(readEvent(event)).toBe(event);
  expect(readEvent({ ...event, author: null, errorCode: 7, partial: 'yes' })).toStrictEqual({
    ...event,
    author: '',
  });
  expect(readEvent([event])).toBeUndefined();
});

test('only an agent’s turn has a version', () => {
  expect(turnVersion(turned('t', '', { version: 3 }))).toBe(3);
  expect(turnVersion(asked('t', '', { version: 3 }))).toBeUndefined();
});

test('a rating keeps the reasons and comments that say something', () => {
  const rated = (feedback: StoredRecord) => replyRatingOf({ feedback });
  expect(rated({ rating: 'up', reason: 'rude', comment: '  ' })).toStrictEqual({ rating: 'up' });
  expect(rated({ rating: 'Up' })).toBeUndefined();
});
