/** The chat client on a real outbox, signed in at the stand-in services, on a clock that the test moves. */
import { expect, onTestFinished } from 'vitest';
import { MIKA, type Setting, startSetting } from '../../standins/services/back-end/client.fixture.ts';
import { network } from '../../standins/services/network.ts';
import { sessionToken } from '../../standins/services/sign-in/session-token.ts';
import { ENVIRONMENTS } from '../account/build-settings.ts';
import { openStore } from '../account/stores/local-store.ts';
import { allWrites } from '../account/stores/outbox-writes.ts';
import { deferred } from '../base/deferred.ts';
import { uuidv7 } from '../base/identifiers.ts';
import { noTraceHeaders, tracedConnect } from '../base/trace-headers.ts';
import { eventText } from '../conversation/events/session-event.ts';
import type { ChatTurnUpdate } from './chat-turn.ts';
import type { LiveEvent } from './live-event.ts';
import { createNorivaChat, type NorivaChatDeps } from './noriva-chat.ts';
import type { SendOptions } from './sends/send.ts';

export const CONNECT = 'GET /im/connect';
export const LOOK_UP = 'GET /agents/session-queue/tasks/{taskId}';

export const eventually = <Value>(read: () => Value) => expect.poll(read, { interval: 5 });

export async function startChat(overrides: Partial<NorivaChatDeps> = {}) {
  const setting = await startSetting();
  const outbox = openStore(':memory:', Buffer.alloc(0));
  const api = setting.clientOf(MIKA);
  const account = setting.services.accountOf(MIKA);
  // Not by a request, whose deadline would stay on the clock and pass for one of the client's timers.
  const chatId = uuidv7();
  const times = { createTime: account.changedAt, updateTime: account.changedAt };
  account.sessions.push({
    id: chatId,
    title: 'Chat',
    description: '',
    sessionType: 'chat',
    state: {},
    ...times,
  });
  const launch = (more: Partial<NorivaChatDeps> = {}) =>
    launchClient(setting, { outbox: async () => outbox, ...overrides, ...more });
  onTestFinished(() => outbox.close());
  return {
    ...setting,
    ...launch(),
    api,
    account,
    chatId,
    outbox,
    /** Another run of the application, on the same outbox. */
    launch,
    kept: () => allWrites(outbox).map(({ kind, failure }) => [kind, failure].filter(Boolean).join(' ')),
    log: (sessionId = chatId) =>
      (account.events[sessionId] ?? []).map(({ content }) => eventText(content)).filter(Boolean),
  };
}

/** A message that is queued and no further, and that no lookup finds: the test says what the back end does next. */
export async function startUnconfirmed(options: SendOptions) {
  const requestId = deferred<string>();
  const setting = await startChat({
    onSent: (sent) => requestId.resolve(sent.requestId),
    taskKnown: async () => false,
  });
  const { services, chat, chatId } = setting;
  services.chat.pause();
  const taskId = uuidv7();
  let outcome: unknown;
  chat.send(chatId, 'Say hello', { ...options, taskId }).then(
    ({ kept }) => (outcome = kept ? 'kept' : 'owned'),
    ({ message }) => (outcome = message),
  );
  const own = { taskId, sessionId: chatId, requestId: await requestId.promise };
  await eventually(() => setting.latest(taskId)?.status).toBe('queued');
  return {
    ...setting,
    taskId,
    outcome: () => outcome,
    push: (frame: object) => services.chat.push(MIKA, { ...own, ...frame }),
  };
}

function launchClient(
  { clock, clientOf }: Setting,
  given: Partial<NorivaChatDeps> & Pick<NorivaChatDeps, 'outbox'>,
) {
  const api = clientOf(MIKA);
  const updates: ChatTurnUpdate[] = [];
  const live: LiveEvent[] = [];
  const reports: string[] = [];
  let generation = 1;

  const chat = createNorivaChat({
    apiUrl: ENVIRONMENTS.dev.apiUrl,
    connect: tracedConnect(network.connect, noTraceHeaders),
    getSessionToken: async () => sessionToken(MIKA, `session of ${MIKA}`, clock.now()),
    clientId: async () => 'this-computer',
    generation: () => generation,
    holdChat: () => undefined,
    deletion: async () => undefined,
    createChatSession: async (...chat) => (await api.createChatSession(...chat)).id,
    taskKnown: api.isChatTaskKnown,
    stopTask: api.stopChatTask,
    listQueue: api.listChatQueue,
    deleteTask: api.deleteChatTask,
    openTurnChat: () => undefined,
    timeZone: () => 'Europe/Lisbon',
    deviceLocale: () => 'en-US',
    clientDeviceId: () => undefined,
    userLocation: async () => undefined,
    onThis: (text) => text,
    onUpdate: (update) => updates.push(update),
    onLive: (event) => live.push(event),
    onPendingChange: () => undefined,
    onRenamed: (from, to) => reports.push(`renamed ${from} ${to}`),
    onSent: ({ entryPoint }) => reports.push(entryPoint),
    onResponse: () => reports.push('response'),
    onFailure: () => reports.push('failure'),
    newId: () => uuidv7(),
    random: () => 0.5,
    now: clock.now,
    monotonic: clock.now,
    schedule: clock.schedule,
    ...given,
  });
  const signOut = () => {
    generation += 1;
    chat.close();
  };
  onTestFinished(signOut);

  const connects = () => live.filter(({ type }) => type === 'connected').length;
  return {
    chat,
    updates,
    live,
    reports,
    signOut,
    connects,
    latest: (taskId: string) => updates.findLast((update) => update.taskId === taskId),
    async connected() {
      chat.start();
      await eventually(connects).toBe(1);
    },
  };
}

/** Answers whole numbers below a bound, the same ones again for the same seed. */
export function chancesOf(seed: number): (bound: number) => number {
  let state = seed * 7919;
  return (bound) => {
    state = (state * 48_271) % 2_147_483_647;
    return state % bound;
  };
}
