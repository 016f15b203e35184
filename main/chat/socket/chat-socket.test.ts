/*
 * Checks the address and the client id directly, and the keep-alive, the redialling and the
 * acknowledgements through a whole chat from startChat. Time is moved by hand: clock.pass lets it
 * go by, and clock.untilNext tells how far off the next timer is. What crosses the socket arrives
 * asynchronously, so such results are polled with eventually.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { MIKA } from '../../../standins/services/back-end/client.fixture.ts';
import { deferred } from '../../base/deferred.ts';
import { CONNECT, eventually, startChat } from '../noriva-chat.fixture.ts';
import { socketAddress } from './client-frames.ts';
import { persistentClientId } from './client-id.ts';

// The API's own path and query vanish, since /im/connect starts at the root and the query is set
// anew.
test.each([
  ['http://localhost:8080/api?x=1', 'ws://localhost:8080/im/connect?clientId=me&deviceType=web&turnWords=1'],
  [
    'https://api.noriva.example',
    'wss://api.noriva.example/im/connect?clientId=me&deviceType=web&turnWords=1',
  ],
])('the socket of %s', (apiUrl, address) => {
  expect(socketAddress(apiUrl, 'me')).toBe(address);
});

test('the client id is kept, replaced when damaged, and tried again when it could not be written', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'noriva-client-id-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = join(folder, 'data', 'im-client-id');
  // A file where the folder belongs makes mkdir fail. The same function succeeds later only
  // because a failure clears the promise it keeps.
  writeFileSync(join(folder, 'data'), 'in the way');
  const clientId = persistentClientId(file);
  await expect(clientId()).rejects.toThrow();
  rmSync(join(folder, 'data'));
  const id = await clientId();

  // The running function answers from memory; a new one reads the file, trims the line break and
  // accepts capitals.
  writeFileSync(file, `${id.toUpperCase()}\n`);
  expect([await clientId(), await persistentClientId(file)()]).toEqual([id, id.toUpperCase()]);
  writeFileSync(file, id.slice(1));
  const made = await persistentClientId(file)();
  expect([made.length, made === id, readFileSync(file, 'utf8')]).toEqual([36, false, made]);
});

test('after a loss the waits double up to a minute, and begin anew after the next', async () => {
  const { services, clock, connected, connects } = await startChat();
  await connected();
  services.disturb(CONNECT, { status: 503 }, 7);
  services.chat.close();
  // Seven dials fail and the eighth succeeds. The seventh wait would be 64 seconds and is cut to
  // 60; jitter is added after the cut, which makes it 66.
  for (const seconds of [1, 2, 4, 8, 16, 32, 60, 60]) {
    await eventually(() => Math.round(clock.untilNext() ?? 0)).toBe(seconds * 1100);
    clock.pass(clock.untilNext() ?? 0);
  }
  await eventually(connects).toBe(2);
  services.chat.close();
  await eventually(() => Math.round(clock.untilNext() ?? 0)).toBe(1100);
});

test('a socket that answers its keep-alive stays, and a silent one is given up ten seconds later', async () => {
  const { services, clock, connected, connects } = await startChat();
  await connected();
  clock.pass(15_000);
  // The pong timer is due before the next ping, until the answer cancels it.
  expect(clock.untilNext()).toBe(10_000);
  await eventually(clock.untilNext).toBe(15_000);

  services.chat.fallSilent();
  // The ping went out at 15,000 and its deadline is 25,000, which leaves 1 ms. The loss sets the
  // redial timer at once, so one pass covers both.
  clock.pass(24_999);
  expect(clock.untilNext()).toBe(1);
  clock.pass(1 + 1_101);
  await eventually(connects).toBe(2);
});

test('a handshake that gets no answer is given up after fifteen seconds', async () => {
  const { services, clock, chat, connects } = await startChat();
  services.disturb(CONNECT, 'silence');
  chat.start();
  // The timeout starts with the dial, after the token and client id have arrived, so the clock
  // must not move before that.
  await eventually(() => services.received.at(-1)?.url.pathname).toBe('/im/connect');
  clock.pass(15_000);
  await eventually(() => Math.round(clock.untilNext() ?? 0)).toBe(1100);
  clock.pass(1_101);
  await eventually(connects).toBe(1);
});

test('a dial that is overtaken by the end of the application opens nothing', async () => {
  const token = deferred<string>();
  const { services, clock, chat, chatId, latest } = await startChat({ getSessionToken: () => token.promise });
  chat.start();
  const { taskId } = await chat.send(chatId, 'Say hello');
  chat.close();
  // Closing took away the dial's ticket, so it throws before it connects, and with keepOpen off no
  // redial is set.
  token.resolve('late');
  await eventually(() => latest(taskId)?.goesAgain).toBe(true);
  expect(services.received.map(({ url }) => url.pathname)).not.toContain('/im/connect');
  expect(clock.untilNext()).toBeUndefined();
});

test('a change notice comes again until its receiver acknowledges it', async () => {
  const { services, api, chatId, live, connected } = await startChat();
  const notices = () => live.filter((event) => event.type === 'dataSync');
  await connected();
  await api.renameSession(chatId, 'Berths');
  await eventually(notices).toMatchObject([{ topic: 'sessions', action: 'updated', resourceId: chatId }]);
  services.chat.repeat(MIKA);
  await eventually(notices).toHaveLength(2);
  notices()[0]?.ack();
  await eventually(() => services.chat.unacknowledged(MIKA)).toEqual([]);
});
