/*
 * Checks how a chain's participants become words, and when a history reader shows, holds back or
 * drops a status, with fake timers driving the wait.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { talkingText } from './chain-words.ts';
import { createHistoryReader } from './history-reader.ts';

// An empty id gives no name and is filtered out; two equal names are counted, not listed.
test.each([
  [[''], 'Agents are talking'],
  [['someBot'], 'Talking with SomeBot'],
  [['noriva', 'acp:gemini'], 'Talking with Noriva and Gemini'],
  [['claude', 'claude'], 'Talking with 2 agents'],
])('a chain of %j', (participants, text) => {
  expect(talkingText(participants)).toBe(text);
});

test('a first unknown history is held back, and never replaces a later answer', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const shown: unknown[] = [];
  const refresh = vi.fn(async () => 'unknown');
  const reader = createHistoryReader(refresh, (status) => shown.push(status));

  await reader.read();
  vi.advanceTimersByTime(4999);
  expect(shown).toEqual([]);
  vi.advanceTimersByTime(1);
  await reader.read();
  expect(shown.splice(0)).toEqual(['unknown', 'unknown']);

  // Retrying grants a new grace, whose timer the failed read clears; closing makes the last read's
  // answer stale.
  await reader.retry();
  refresh.mockRejectedValueOnce(new Error('offline'));
  await reader.read();
  reader.read();
  reader.close();
  await vi.runAllTimersAsync();
  expect(shown).toEqual([undefined, 'unavailable']);
});
