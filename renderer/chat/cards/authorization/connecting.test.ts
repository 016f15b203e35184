import { expect, test } from 'vitest';
import { type HeldAuthorization, NO_LONGER_PENDING } from '../../../../main/chat/chat-send.ts';
import type { ChatTurnUpdate } from '../../../../main/chat/chat-turn.ts';
import { type Answers, fakeBridge, later, settle } from '../../../kit/page.fixture.ts';
import { createConnecting, standingOf } from './connecting.ts';

const CARD: HeldAuthorization = {
  type: 'oauth',
  eventId: 'event',
  app: 'slack',
  displayName: 'Slack',
  status: 'pending',
  authUrl: 'https://old.example',
  connectionId: 'old',
  expiresAt: '2999-01-01T00:00:00.000Z',
  authScheme: null,
  connectionStatus: null,
  logo: null,
};
const FAILED = { resume: { taskId: 'task', failed: true } };
const LINK = {
  state: 'connecting',
  connectionId: 'new',
  authorizationUrl: 'https://new.example',
  expiresAt: null,
};
const reads = (state: string) => ({ 'connectors.status': () => ({ state }) });

function shown(differences: Partial<HeldAuthorization> = {}, answers: Answers = {}) {
  const card = { ...CARD, ...differences };
  const bridge = fakeBridge({
    ...reads('connecting'),
    'connectors.authorize': () => LINK,
    'connectors.finishAuthorization': () => ({ state: 'connected' }),
    'chat.resumeAuthorization': () => ({ taskId: 'task', kept: false }),
    'chat.retry': () => {},
    ...answers,
  });
  const connecting = createConnecting(bridge.api, 'chat', card);
  const leave = connecting.start();
  connecting.hold(card.resume);
  return {
    ...bridge,
    ...connecting,
    leave,
    press: () => connecting.connect(card),
    standing: () =>
      [standingOf(connecting.state.get(), card), connecting.state.get().problem].join(' ').trim(),
    steps: () => bridge.calls.map(([name]) => name.replace(/^\w+\.|Authorization/g, '')).join(' '),
    end: (status: ChatTurnUpdate['status']) =>
      bridge.tell('chatTurn', { sessionId: 'chat', taskId: 'task', status, text: '' }),
  };
}

test.each<[string, Partial<HeldAuthorization>, Answers, string, string]>([
  ['a good link', {}, {}, 'status finish resume', 'old'],
  ['a connection that stands', {}, reads('connected'), 'status resume', 'old'],
  ['an expired link', { expiresAt: '2020-01-01T00:00:00Z' }, {}, 'status authorize finish resume', 'new'],
  ['no expiry', { expiresAt: undefined }, {}, 'status authorize finish resume', 'new'],
  ['no connection', { connectionId: null }, {}, 'authorize finish resume', 'new'],
  ['a lapsed connection', {}, reads('reconnect_required'), 'status authorize finish resume', 'new'],
  [
    'nothing left to agree to',
    { connectionId: null },
    { ...reads('connected'), 'connectors.authorize': () => ({ ...LINK, state: 'connected' }) },
    'authorize status resume',
    'new',
  ],
])('connects with %s', async (_, differences, answers, steps, connectionId) => {
  const card = shown({ ...differences, forceNew: true }, answers);
  await Promise.all([card.press(), card.press()]);
  expect([card.steps(), card.standing()]).toEqual([steps, 'connected']);
  expect(card.callsOf('chat.resumeAuthorization')).toMatchObject([['chat', { connectionId }]]);
  for (const call of card.callsOf('connectors.authorize')) expect(call).toEqual(['slack', true]);
});

test.each<[string, Answers, string]>([
  [
    'the browser confirms nothing',
    { 'connectors.finishAuthorization': () => ({ state: 'connecting' }) },
    'connect',
  ],
  ['the read fails', { 'connectors.status': () => Promise.reject(new Error('Offline')) }, 'connect'],
  ['the resume fails', { 'chat.resumeAuthorization': () => Promise.reject(new Error('No')) }, 'resume'],
])('says where it failed when %s', async (_, answers, stage) => {
  const card = shown({}, answers);
  await card.press();
  expect(card.standing()).toBe(`failed ${stage}`);
});

test('a held resume waits for its turn, and the same message is tried again', async () => {
  const card = shown({}, { 'chat.resumeAuthorization': () => ({ taskId: 'task', kept: true }) });
  await card.press();
  expect(card.standing()).toBe('waiting');
  card.end('aborted');
  expect(card.standing()).toBe('failed resume');
  await card.press();
  expect(card.standing()).toBe('waiting');
  card.end('completed');
  expect([card.steps(), card.standing()]).toEqual(['status finish resume retry', 'connected']);
});

test.each([
  [NO_LONGER_PENDING, 'retry status finish resume', 'connected'],
  ['The outbox is closed.', 'retry retry', 'failed resume'],
])('after a retry that failed with "%s", the next press does %s', async (message, steps, standing) => {
  const card = shown(FAILED, { 'chat.retry': () => Promise.reject(new Error(message)) });
  await card.press();
  expect(card.standing()).toBe('failed resume');
  card.hold({ ...FAILED.resume });
  await card.press();
  expect([card.steps(), card.standing()]).toEqual([steps, standing]);
});

test.each(['signs out', 'leaves the chat'])(
  'who %s has the browser closed, and nothing goes on',
  async (how) => {
    const browser = later();
    const card = shown({}, { 'connectors.finishAuthorization': () => browser.promise });
    const pressed = card.press();
    await settle();
    if (how === 'signs out') card.tell('authChanged', { status: 'signed_out', environment: 'dev' });
    else card.leave();
    browser.answer({ state: 'connected' });
    await pressed;
    expect([card.steps(), card.standing()]).toEqual(['status finish cancel', 'connecting']);
    expect(card.callsOf('connectors.cancelAuthorization')).toEqual([[card.calls[1]?.[1]]]);
  },
);
