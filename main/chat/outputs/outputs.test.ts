import { expect, onTestFinished, test, vi } from 'vitest';
import { createAnalytics } from '../../shell/analytics/analytics.ts';
import type { LiveEvent } from '../live-event.ts';
import { eventually } from '../noriva-chat.fixture.ts';
import { createChatRouting } from './chat-routing.ts';
import { createRequestAnalytics } from './request-analytics.ts';

function startRouting(broken?: string) {
  const told: string[] = [];
  const note = (name: string) => () => {
    if (name === broken) throw new Error(name);
    told.push(name);
  };
  const routing = createChatRouting({
    queueChanged: ({ sessionId = 'all' }) => told.push(`queue ${sessionId}`),
    steered: note('steer'),
    libraryChanged: note('library'),
    openTurns: { update: note('open turns') },
    turns: { update: note('relay') },
    remoteTurns: { update: note('remote turns') },
    liveAsk: { update: note('ask') },
    liveSync: { handle: note('sync') },
    currentConversation: { report: note('current') },
    networkRecovered: note('uploads'),
  });
  return { ...routing, told, ack: note('ack') };
}

const notice =
  (topic: string, resourceId?: string) =>
  (ack: () => void): LiveEvent => ({ type: 'dataSync', topic, action: 'updated', resourceId, ack });

test.each<[(ack: () => void) => LiveEvent, string[]]>([
  [() => ({ type: 'connected' }), ['queue all', 'uploads', 'sync']],
  [() => ({ type: 'chat', sessionId: 's' }), ['queue s', 'sync']],
  [() => ({ type: 'chat', sessionId: 's', status: 'running' }), ['queue s', 'remote turns', 'sync']],
  [() => ({ type: 'steer', sessionId: 's', taskId: 't', into: 'u', seq: 1, state: 'taken' }), ['steer']],
  [notice('session_queue', 's'), ['queue s', 'ack']],
  [notice('session_queue'), ['ack']],
  [notice('sessions', 's'), ['sync']],
])('news of the socket %#', (event, expected) => {
  const { onLive, told, ack } = startRouting();
  onLive(event(ack));
  expect(told).toEqual(expected);
});

test('a service that fails keeps no other from a turn', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  onTestFinished(() => warn.mockRestore());
  const { onUpdate, told } = startRouting('open turns');
  onUpdate({ taskId: 't', sessionId: 's', status: 'queued', text: '' });
  expect(told).toEqual(['queue s', 'relay', 'ask', 'current']);
});

test('the words of a reply move nothing in the queue', () => {
  const { onUpdate, told } = startRouting();
  const stands = [
    ['running', ''],
    ['running', 'Hel'],
    ['running', 'Hello'],
    ['completed', 'Hello'],
  ] as const;
  for (const [status, text] of stands) onUpdate({ taskId: 't', sessionId: 's', status, text });
  expect(told.filter((step) => step === 'queue s')).toHaveLength(2);
});

test('the end of a request is reported once, for who sent it, and only under that sign-in', async () => {
  const captured: unknown[] = [];
  let generation = 1;
  const { onSent, onResponse, onFailure } = createRequestAnalytics({
    analytics: createAnalytics({ send: (event) => captured.push(event), flush: async () => undefined }, {}),
    accountId: async () => 'mika',
    generation: () => generation,
  });
  const message = { sessionId: 's', taskId: 't' };
  const end = (requestId: string) => ({ ...message, requestId, generation: 1, latency_ms: 7 });
  const send = (requestId: string) => onSent({ ...message, requestId, entryPoint: 'retry', isReply: false });

  send('a');
  send('b');
  for (const requestId of ['a', 'a', 'unknown']) onResponse(end(requestId));
  await eventually(() => captured).toHaveLength(3);
  generation = 2;
  onFailure({ ...end('b'), error_code: 'request_failed' });
  send('c');
  await eventually(() => captured.at(-1)).toMatchObject({ properties: { requestId: 'c' } });
  expect(captured).toHaveLength(4);
  expect(captured).toContainEqual({
    event: 'send_chat_with_ai',
    distinctId: 'mika',
    properties: { ...message, requestId: 'a', entry_point: 'retry' },
  });
  expect(captured).toContainEqual({
    event: 'noriva_ai.response_received',
    distinctId: 'mika',
    properties: { ...message, requestId: 'a', response_kind: 'text', latency_ms: 7 },
  });
});
