import { expect, test } from 'vitest';
import { endWords, lineUntil } from './background-record.ts';

const WORK = { taskId: 'task', kind: 'shell', label: 'npm run dev' } as const;

test('the line stays while something runs, and for a day after the last end', () => {
  const ended = ['2026-03-02T10:00:00Z', '2026-03-01T10:00:00Z'].map((endedAt) => ({ ...WORK, endedAt }));
  const tasks = [{ ...WORK, startedAt: '2026-03-01T09:00:00Z', state: 'running' } as const];
  expect(lineUntil({ tasks, ended })).toBe(Infinity);
  expect(lineUntil({ tasks: [], ended })).toBe(Date.parse('2026-03-03T10:00:00Z'));
  expect(lineUntil({ tasks: [], ended: [] })).toBe(-Infinity);
});

test.each([
  [{ outcome: 'failed', cause: 'stop' }, 'Failed'],
  [{ cause: 'restart' }, 'Ended when Codex restarted'],
  [{ cause: 'user' }, 'Stopped'],
  [{}, 'Stopped'],
] as const)('an end of %o reads %s', (end, words) => {
  expect(endWords(end, 'Codex')).toBe(words);
});
