/*
 * Runs chainOf over small hand-made event lists to pin down which pause a given reader still sees
 * and when a stop ceases to show.
 */
import { describe, expect, test } from 'vitest';
import type { StoredRecord } from '../../base/values/stored-values.ts';
import { event } from '../events/log.fixture.ts';
import { chainOf } from './message-chain.ts';

describe('a chain of automatic turns', () => {
  // The cause repeats state and time, so an expected cause tells which event won.
  const held = (at: string, state: string, metadata: StoredRecord = {}) =>
    event({
      timestamp: at,
      customMetadata: { chain: { cause: `${state} ${at}`, state, limit: 30 }, ...metadata },
    });
  const read = { readBy: { me: '3' } };
  const ownCopy = { agentTurn: { copy: 'answer', authorKind: 'thread', author: { sessionId: 'me' } } };

  test('shows the last pause that the reader has not read', () => {
    const pauses = [
      held('2', 'paused'),
      held('1', 'paused'),
      held('3', 'paused', read),
      held('4', 'stopped'),
    ];
    // Pause 3 is read, and 2 beats 1 whatever their order; an unread pause also outranks the later
    // stop.
    expect(chainOf(pauses, 'me')).toStrictEqual({ cause: 'paused 2', state: 'paused', at: '2', limit: 30 });
    // A reader id that matches an inherited object property must not count as a read stamp.
    expect(chainOf(pauses, 'toString')?.at).toBe('3');
  });

  test('takes a copy of the reader’s own message for unread', () => {
    expect(chainOf([held('3', 'paused', { ...read, ...ownCopy })], 'me')?.at).toBe('3');
  });

  test('shows a stop until anything follows it', () => {
    const stop = held('4', 'stopped');
    // The limit of 30 is dropped for a stop.
    expect(chainOf([held('3', 'paused', read), stop], 'me')).toStrictEqual({
      cause: 'stopped 4',
      state: 'stopped',
      at: '4',
    });
    expect(chainOf([stop, event({ timestamp: '5' })], 'me')).toBeUndefined();
  });
});
