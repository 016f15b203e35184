/*
 * Checks which notice setMainChat leaves in the store for different answers of a faked bridge, and
 * how long it stays. Fake timers let the tests move the clock by hand. The store is shared by the
 * whole module, so it is emptied after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fakeBridge } from '../../kit/page.fixture.ts';
import { forgetMainChatNotice, MainChatNoticeStore } from './main-chat-notice.ts';
import { setMainChat } from './set-main-chat.ts';

const THREAD = { sessionId: 'new-main', title: 'Tides' };
const CHANGED = { ok: true, changed: true, mainChat: { sessionId: 'new-main' } };
const answering = (answer: () => unknown) => fakeBridge({ 'library.setMainChat': answer }).api;

let atNotice = false;
beforeEach(() => {
  vi.useFakeTimers();
  // Finds an element while `atNotice` is true, which is how the last test holds the notice back.
  vi.stubGlobal('document', { querySelector: () => (atNotice ? {} : null) });
});
afterEach(() => {
  forgetMainChatNotice();
  vi.useRealTimers();
});

test.each([
  ['it was the main chat already', () => ({ ...CHANGED, changed: false }), undefined],
  ['there was none before', () => CHANGED, { kind: 'set', title: 'Tides' }],
  [
    'there was one before',
    () => ({ ...CHANGED, previous: { sessionId: 'old-main' } }),
    { kind: 'set', title: 'Tides', undo: { sessionId: 'old-main', ifMainChat: 'new-main' } },
  ],
  ['it is refused', () => ({ ok: false }), { kind: 'failed', text: 'This thread can’t be your Main chat.' }],
  [
    'it fails',
    () => Promise.reject(new Error('Offline')),
    { kind: 'failed', text: expect.stringContaining('Check your connection') },
  ],
])('the notice when %s', async (_, answer, notice) => {
  await setMainChat(answering(answer), THREAD);
  // toEqual ignores undefined properties, so the row without a previous chat needn't list `undo`.
  expect(MainChatNoticeStore.get()).toEqual(notice);
});

test('a second notice gets its full six seconds', async () => {
  const api = answering(() => CHANGED);
  await setMainChat(api, THREAD);
  vi.advanceTimersByTime(5000);
  await setMainChat(api, THREAD);
  // Now 10,999 ms after the first notice. Its own timer would have fired at 6,000, so this fails
  // unless show() calls that timer off.
  vi.advanceTimersByTime(5999);
  expect(MainChatNoticeStore.get()).toBeDefined();
  vi.advanceTimersByTime(1);
  expect(MainChatNoticeStore.get()).toBeUndefined();
});

test('a notice waits for whoever is about to press its Undo', async () => {
  await setMainChat(
    answering(() => CHANGED),
    THREAD,
  );
  atNotice = true;
  vi.advanceTimersByTime(60_000);
  expect(MainChatNoticeStore.get()).toBeDefined();
  atNotice = false;
  // One second is enough here: the wait doesn't start again from six.
  vi.advanceTimersByTime(1000);
  expect(MainChatNoticeStore.get()).toBeUndefined();
});
