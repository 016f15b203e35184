/*
 * Checks the stopping of a task that runs elsewhere against a faked chat with a queue and a stop
 * call. Each test presses Stop and then looks at the calls made or at whether Stop is still
 * offered.
 */
import { expect, test, vi } from 'vitest';
import type { ChatQueue } from '../../../../main/chat/chat-queue.ts';
import { createRemoteStop, mayStopRemote } from './remote-stop.ts';

const running = (active?: string): ChatQueue => ({ sessionId: 'chat', version: 1, active, waiting: [] });

/**
 * The faked queue keeps naming the same active task, even after a stop. Without an argument no
 * task is active.
 */
function setUp(active?: string) {
  const chat = { queue: vi.fn(async () => running(active)), stop: vi.fn(async () => undefined) };
  const { stop, stops } = createRemoteStop({ chat });
  return {
    chat,
    press: () => stop('chat', () => {}),
    isOffered: (task: string) => mayStopRemote('chat', undefined, running(task), stops.get()),
  };
}

test('a task is asked to stop once, and Stop comes back for the next one', async () => {
  const { chat, press, isOffered } = setUp('first');
  // Both presses begin before either has finished, so the second must be held back by the first.
  await Promise.all([press(), press()]);
  expect(chat.stop.mock.calls).toEqual([['first', 'chat']]);
  expect([isOffered('first'), isOffered('second')]).toEqual([false, true]);
});

test.each(['queue', 'stop'] as const)('Stop can be pressed again when `%s` failed', async (operation) => {
  const { chat, press, isOffered } = setUp('first');
  // Only the next call fails, so the second press goes through. The first must resolve all the
  // same, or the test would end there.
  chat[operation].mockRejectedValueOnce(new Error('Offline'));
  await press();
  expect(isOffered('first')).toBe(true);
  await press();
  expect(isOffered('first')).toBe(false);
});

test('nothing is stopped when the turn has ended meanwhile', async () => {
  const { chat, press } = setUp();
  await press();
  expect(chat.stop).not.toHaveBeenCalled();
});
