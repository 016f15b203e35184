import { beforeEach, describe, expect, test } from 'vitest';
import { queueTask } from './chat-queue-task.ts';
import { createOpenTurns, type OpenTurns, type TurnUpdate } from './open-turns.ts';

let changes: number;
let turns: OpenTurns;
const update = (status: string, fields: Partial<TurnUpdate> = {}) => {
  const before = changes;
  turns.update({ sessionId: 'chat', taskId: 'one', status, ...fields });
  return changes - before;
};

beforeEach(() => {
  changes = 0;
  turns = createOpenTurns({ onChange: () => changes++, now: () => 0 });
});

describe('an open turn', () => {
  const startedAt = '1970-01-01T00:00:00.000Z';

  test('takes on its words and the ring once', () => {
    expect(update('queued')).toBe(1);
    expect(update('running', { message: 'Hi' })).toBe(1);
    expect(update('running', { message: 'Other' })).toBe(0);
    expect(update('stopping', { ring: true })).toBe(1);
    expect(turns.get('chat')).toStrictEqual({ taskId: 'one', startedAt, message: 'Hi', ring: true });
    expect(turns.sessionOf('one')).toBe('chat');
  });

  test('gives way to one that runs, not to one that is queued, and is held until its end', () => {
    update('running', { message: 'Hi' });
    expect(update('queued', { taskId: 'two' })).toBe(0);
    expect(update('running', { taskId: 'two' })).toBe(1);
    expect(turns.ended('chat')).toStrictEqual([{ taskId: 'one', startedAt, message: 'Hi' }]);
    expect(update('completed')).toBe(1);
    expect([turns.ended('chat'), turns.get('chat')?.taskId]).toEqual([undefined, 'two']);
  });

  test('ends with its own task or with none named', () => {
    update('running');
    expect(update('failed', { taskId: 'other' })).toBe(0);
    expect(update('aborted', { taskId: undefined })).toBe(1);
    expect(update('aborted')).toBe(0);
    expect(turns.get('chat')).toBeUndefined();
  });

  test('is forgotten at sign-out, which only then is a change', () => {
    turns.clear();
    expect(changes).toBe(0);
    update('running');
    turns.clear();
    expect([changes, turns.get('chat')]).toEqual([2, undefined]);
  });
});

test('a queued task says where it came from, and into what it waits to go', () => {
  const steer = { into: 'one', seq: 1, state: 'pending' };
  const task = { id: 'a', status: 'queued' };
  const read = { ...task, type: 'chat_message', source: 'chat_rpc', payload: {} };
  expect(queueTask({ ...task, payload: [], steer })).toStrictEqual({ ...read, steer });
  expect(queueTask({ ...task, steer: { ...steer, state: 'taken' } })).toStrictEqual(read);
  expect(queueTask({ id: 'a' })).toBeUndefined();
});
