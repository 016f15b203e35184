import { expect, test } from 'vitest';
import type { StoredRecord } from '../../base/values/stored-values.ts';
import { askSessionIdsOf, hasNoSpeechAtAll, threadCreatedAt } from './session-record.ts';

test('a session names what it was asked about once, and when it began', () => {
  expect(askSessionIdsOf({ askSessionIds: ['A1', 'a1'], askSessionId: 'b2' })).toEqual(['A1', 'b2']);
  const began = (startedAt: unknown, createTime?: string) =>
    threadCreatedAt({ id: 's', createTime, state: { startedAt } });
  expect(began(0, '2026-03-02T09:00:00Z')).toBeUndefined();
  expect(began('0', '2026-03-02T09:00:00Z')).toBe('2026-03-02T09:00:00.000Z');
  expect(began(undefined, 'yesterday')).toBeUndefined();
});

test('a recording is silent only when that was measured', () => {
  const silent = { status: 'success', durationMillis: 5_000, detectedSpeechDurationMillis: 0 };
  const profiles: [StoredRecord, boolean][] = [
    [{ a: silent }, true],
    [{}, false],
    [{ a: silent, b: { ...silent, detectedSpeechDurationMillis: undefined } }, false],
  ];
  for (const [profile, isSilent] of profiles) expect(hasNoSpeechAtAll(profile)).toBe(isSilent);
});
