import { expect, test } from 'vitest';
import type { StoredRecord } from '../../base/values/stored-values.ts';
import { parseTurn } from '../events/agent-turn.ts';
import { minute, turned } from '../events/log.fixture.ts';
import { type ConversationMessage, newestTurn } from './conversation-message.ts';

test('the newest turn is the last live one or the last send, else the one that ended last', () => {
  const agent = (id: string, task: StoredRecord): ConversationMessage[] => {
    const read = parseTurn(turned(id, minute(0), task));
    return read ? [{ kind: 'agent', id, turn: read }] : [];
  };
  const user = (count: number): ConversationMessage => {
    return { kind: 'user', id: 'u', taskId: 'u', text: '', createdAt: minute(count) };
  };
  const newest = (...messages: ConversationMessage[]) => newestTurn(messages)?.taskId;
  const running = agent('running', { status: 'running' });
  const failedSend = agent('send:1', { status: 'failed' });
  expect(newest(...running, ...agent('done', { finishedAt: minute(9) }))).toBe('running');
  expect(newest(...failedSend, ...agent('done', { finishedAt: minute(9) }))).toBe('send:1');
  expect(newest(user(5), ...agent('later', {}), user(3), ...agent('earlier', {}))).toBe('later');
  expect(
    newest(...agent('one', { finishedAt: minute(1) }), ...agent('other', { finishedAt: minute(1) })),
  ).toBe('other');
  expect(newest(user(1))).toBeUndefined();
});
