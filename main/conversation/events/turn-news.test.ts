import { describe, expect, test } from 'vitest';
import type { StoredRecord } from '../../base/values/stored-values.ts';
import { minute, turned } from './log.fixture.ts';
import type { SessionEvent } from './session-event.ts';
import { endedTurns, keepNewestTurns, requestChanges } from './turn-news.ts';

const request = { id: 'r', conversationId: 's', kind: 'plan', title: 'Plan', payloadHash: 'h' };

describe('a pull', () => {
  const now = Date.parse(minute(10));
  const turn = (status: string, fields: StoredRecord = {}) => [turned('a', minute(9), { status, ...fields })];

  test.each<[string, SessionEvent[], SessionEvent[], string[]]>([
    ['a turn that ran', turn('running'), turn('completed'), ['completed']],
    ['a turn that nobody saw', [], turn('failed'), ['failed']],
    ['no turn twice', turn('failed'), turn('failed'), []],
    ['no old turn', turn('running'), turn('completed', { finishedAt: minute(4) }), []],
    ['no turn that news woke', turn('running'), turn('completed', { origin: 'follow' }), []],
    ['no stop', turn('running'), turn('stopped'), []],
  ])('announces %s', (_, held, incoming, statuses) => {
    expect(endedTurns(held, incoming, now).map(({ status }) => status)).toEqual(statuses);
  });

  test('settles the request that went and raises the one that came', () => {
    const asks = (id: string) => turn('running', { request: { ...request, id } });
    expect(requestChanges(asks('old'), asks('new'))).toMatchObject({
      raised: [{ id: 'new' }],
      settled: ['old'],
    });
    expect(requestChanges(asks('old'), turn('completed'))).toEqual({ raised: [], settled: ['old'] });
    expect(requestChanges(asks('old'), asks('old'))).toEqual({ raised: [], settled: [] });
  });

  test('never takes a turn back to an older version', () => {
    const stored = turn('running', { version: 5 });
    const kept = (version?: number) => keepNewestTurns(turn('running', { version }), stored).length;
    expect([kept(3), kept(5), kept(6), kept()]).toEqual([0, 1, 1, 1]);
  });
});
