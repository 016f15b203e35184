import { expect, test } from 'vitest';
import { MIKA } from '../../standins/services/back-end/client.fixture.ts';
import { countTo } from '../../standins/services/chat/scenes.ts';
import {
  CONNECT,
  chancesOf,
  eventually,
  LOOK_UP,
  startChat,
  startUnconfirmed,
} from './noriva-chat.fixture.ts';

const NOT_SENT_YET = 'Not sent yet. Noriva will send it when the connection is back.';

test.each([1, 2, 3, 4])(
  'through cuts, outages and restarts each message arrives once and in order (seed %i)',
  async (seed) => {
    const setting = await startChat();
    const { services, clock, launch, kept, log } = setting;
    let client: ReturnType<typeof launch> = setting;
    const below = chancesOf(seed);
    const troubles = [
      () => services.chat.cutNext('before the frame'),
      () => services.chat.cutNext('before the acknowledgement'),
      () => services.chat.cutNext('in the answer'),
      () => services.chat.close(),
      () => services.disturb(CONNECT, { status: 503 }, 2),
      () => services.disturb(LOOK_UP, { status: 400 }),
      () => {
        client.signOut();
        client = launch();
        client.chat.start();
      },
    ];
    const goOn = () => {
      clock.pass(200);
      services.chat.beat();
    };

    const written: string[] = [];
    services.disturb('POST /sessions', 'answer lost');
    client.chat.start();
    let chatId: string | undefined;
    for (let number = 1; number <= 25; number += 1) {
      troubles[below(troubles.length)]?.();
      const answer = `number ${number} of a long row of messages`;
      ({ sessionId: chatId } = await client.chat.send(chatId, `Say ${answer}`));
      written.push(`Say ${answer}`, answer);
      // A request of the test's own lets the sockets get on, by a different amount each time.
      for (let rounds = below(4); rounds > 0; rounds -= 1) await setting.api.listChatQueue(chatId).then(goOn);
    }

    const outcome = () => {
      goOn();
      return { kept: kept(), log: log(chatId) };
    };
    await expect.poll(outcome, { interval: 2, timeout: 20_000 }).toEqual({ kept: [], log: written });
  },
  30_000,
);

test('a message that is refused when nobody waits for it keeps its words until it is tried again or let go', async () => {
  const { services, signOut, chat, chatId, latest, launch, kept, log } = await startChat();
  services.disturb(CONNECT, { status: 503 }, 2);
  const tried = await chat.send(chatId, 'Say one');
  await eventually(() => latest(tried.taskId)).toMatchObject({ goesAgain: true });
  const dropped = await chat.send(chatId, 'Refuse this');
  await eventually(() => latest(dropped.taskId)).toMatchObject({ goesAgain: true });
  signOut();

  services.chat.refuseNext();
  const next = launch();
  await next.connected();
  await eventually(kept).toEqual(['chat refused', 'chat refused']);
  next.signOut();
  const { chat: again, connected, latest: heard } = launch();
  await connected();
  expect(await again.remove(chatId, dropped.taskId)).toBe('removed');
  expect(heard(dropped.taskId)).toMatchObject({ status: 'aborted' });
  expect(kept()).toEqual(['chat refused']);
  await again.retry(tried.taskId);
  await eventually(kept).toEqual([]);
  await eventually(log).toEqual(['Say one', 'one']);
});

test('a message whose very task was refused is kept, and goes again only as another one', async () => {
  const { chat, chatId, kept, services } = await startChat({ taskKnown: async () => true });
  const { taskId } = await chat.send(chatId, 'Refuse this');
  await eventually(kept).toEqual(['chat refused']);
  expect(await chat.retry(taskId)).toBe(false);
  expect([kept(), services.chat.received.length]).toEqual([['chat refused'], 1]);
});

test('words that are refused while their sender waits go back there, and nowhere else', async () => {
  const { chat, chatId, kept } = await startChat();
  await expect(chat.send(chatId, 'Refuse this', { accepted: true })).rejects.toThrow('could not take');
  expect(kept()).toEqual([]);

  const failed = await startUnconfirmed({ accepted: true });
  failed.push({ type: 'agentTaskUpdate', status: 'failed' });
  await eventually(failed.outcome).toBeDefined();
  failed.push({ type: 'error', code: 'FORBIDDEN', details: { error: 'upgrade_required' } });
  await eventually(() => failed.latest(failed.taskId)).toMatchObject({ refused: true });
  expect(failed.kept()).toEqual([]);
});

test('a message that failed while the back end could not say whether it has it is asked about again', async () => {
  let isBusy = true;
  const taskKnown = async () => !isBusy || Promise.reject(new Error('Busy'));
  const { services, chat, chatId, latest, signOut, launch, kept } = await startChat({ taskKnown });
  services.chat.pause();
  const { taskId } = await chat.send(chatId, 'Say hello');
  await eventually(() => latest(taskId)?.status).toBe('queued');
  services.chat.push(MIKA, { type: 'agentTaskUpdate', taskId, sessionId: chatId, status: 'failed' });
  await eventually(kept).toEqual(['chat unconfirmed']);
  signOut();
  isBusy = false;
  await launch().connected();
  await eventually(kept).toEqual([]);
});

test('an answer whose middle was lost with the connection ends whole', async () => {
  const { services, chat, chatId, latest, connects, reports } = await startChat();
  services.chat.pause();
  const { taskId } = await chat.send(chatId, 'Count to 30', { accepted: true });
  services.chat.beat(3);
  await eventually(() => latest(taskId)?.text).toBe('1 2 3 4 5 6 ');
  services.chat.cutNext('in the answer');
  services.chat.beat(3);
  await eventually(connects).toBe(2);
  services.chat.beat(10);

  await eventually(() => latest(taskId)?.status).toBe('completed');
  const text = countTo(30);
  expect(latest(taskId)).toMatchObject({
    text,
    answerRanges: [{ start: 0, end: text.length, complete: true }],
  });
  expect(services.chat.received).toHaveLength(1);
  expect(reports).toEqual(['composer', 'response']);
});

test('the message that opens the socket again does not overtake one that waited for it', async () => {
  const { services, chat, chatId, latest, kept, reports } = await startChat();
  services.disturb(CONNECT, { status: 503 });
  const first = await chat.send(chatId, 'Say one');
  await eventually(() => latest(first.taskId)).toMatchObject({
    status: 'failed',
    error: NOT_SENT_YET,
    goesAgain: true,
  });
  expect(kept()).toEqual(['chat network']);

  const lookUp = services.hold(LOOK_UP);
  await chat.send(chatId, 'Say two');
  await lookUp.arrived;
  expect(reports).toEqual([]);
  lookUp.release();
  await eventually(() => services.chat.received.map(({ message }) => message)).toEqual([
    'Say one',
    'Say two',
  ]);
  expect(reports.slice(0, 2)).toEqual(['queue_resend', 'composer']);
});

test('when the socket stays away, only a message that the back end lacks shows as not sent', async () => {
  const { services, clock, chat, chatId, latest, kept, connected, log } = await startChat();
  await connected();
  services.chat.pause();
  const arrived = await chat.send(chatId, 'Say one', { accepted: true });
  services.disturb(CONNECT, { status: 503 });
  services.chat.cutNext('before the frame');
  const lost = await chat.send(chatId, 'Say two');

  await eventually(() => latest(lost.taskId)).toMatchObject({ status: 'failed', goesAgain: true });
  await eventually(kept).toEqual(['chat network']);
  expect(latest(arrived.taskId)?.status).toBe('queued');

  services.chat.resume();
  clock.pass(1_100);
  await eventually(() => latest(lost.taskId)?.status).toBe('completed');
  expect(latest(lost.taskId)).not.toHaveProperty('goesAgain');
  expect(log()).toEqual(['Say one', 'one', 'Say two', 'two']);
});

test('a failure is acknowledged only once the outbox has it', async () => {
  let isBroken = true;
  const setting = await startChat();
  const { services, chatId, outbox, launch } = setting;
  const { live, connected } = launch({
    outbox: async () => (isBroken ? Promise.reject(new Error('locked')) : outbox),
  });
  await connected();
  const taskId = services.chat.say(MIKA, chatId, 'Fail', 'ring');
  const failures = () => live.filter((event) => event.type === 'chat' && event.status === 'failed');
  const owed = () => services.chat.unacknowledged(MIKA).filter((frame) => frame.taskId === taskId);

  await eventually(failures).toEqual([
    { type: 'chat', sessionId: chatId, taskId, status: 'failed', ring: true },
  ]);
  services.chat.repeat(MIKA);
  await eventually(failures).toHaveLength(2);
  expect(owed()).toHaveLength(1);
  isBroken = false;
  services.chat.repeat(MIKA);
  await eventually(owed).toEqual([]);
});
