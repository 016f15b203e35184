/*
 * Runs the API client against a loopback server and checks when a request is repeated, given up or
 * never sent, and how failures are told apart. Each test scripts the server's replies with
 * `answerWith`, calls the client, and reads in `server.seen` what arrived. Time in the client is a
 * clock the tests move by hand: wait until the client has set its timer or sent its request, then
 * let the time pass. The server is shared by the tests, while each gets a new client.
 */
import { afterAll, beforeEach, describe, expect, test } from 'vitest';
import { StaleSessionError } from '../sign-in/sign-in-errors.ts';
import { type Reply, type SignedInApi, signedInApi, startLoopback } from './loopback.fixture.ts';
import {
  describeError,
  isParentNotFound,
  isStatus,
  isTurnedDown,
  isUnanswered,
  outcomeUnknown,
  QuarroApiError,
} from './quarro-api-error.ts';
import { createRequests } from './requests.ts';

const server = await startLoopback();
afterAll(server.close);

let client: SignedInApi;
beforeEach(() => {
  client = signedInApi(server.url);
});

/** Waits for the client to pause, and lets the pause go by. */
async function passPause(milliseconds: number) {
  // Polls in real time until the client's next timer is exactly this long. Moving the clock before
  // the timer exists would leave the client waiting for good.
  await expect.poll(() => client.clock.untilNext(), { interval: 1 }).toBe(milliseconds);
  client.clock.pass(milliseconds);
}

const tokens = () => server.seen.map(({ headers }) => headers.authorization);
/**
 * Leaves the response open, so nothing but the client's own time limit can end the request.
 */
const hang: Reply = () => {};

describe('after a network failure', () => {
  test('a read is sent twice more, with the same token', async () => {
    // Two cut connections and then an answer make three attempts, with pauses of 500 and 1,500
    // milliseconds between them.
    server.answerWith('cut', 'cut', [200, { id: 's' }]);
    const answer = client.api.getSession('s');
    await passPause(500);
    await passPause(1_500);
    await expect(answer).resolves.toEqual({ id: 's' });
    expect(tokens()).toEqual(['Bearer token-1', 'Bearer token-1', 'Bearer token-1']);
  });

  test('a write is sent again only when the back end applies it once', async () => {
    server.answerWith('cut');
    // The update is not repeated after the cut, as it can't be known whether it was applied. The
    // create below carries its own id, 't', and is sent again after 500 milliseconds.
    const failure = await client.api.updateInboxItem('t', { title: 'x' }).catch((error) => error);
    expect(isUnanswered(failure)).toBe(true);
    expect(server.seen).toHaveLength(1);

    server.answerWith('cut', [200, { id: 't' }]);
    const created = client.api.createInboxItem({ id: 't', type: 'todo', title: 'x' });
    await passPause(500);
    await expect(created).resolves.toEqual({ id: 't' });
  });

  test('nothing is sent for a sign-in that has ended meanwhile', async () => {
    server.answerWith('cut', [200, {}]);
    const answer = client.api.getSession('s');
    // The promise rejects while the test is busy elsewhere. Without a handler attached by then,
    // Node would report an unhandled rejection; the check below still sees the failure.
    answer.catch(() => undefined);
    await expect.poll(() => client.clock.untilNext(), { interval: 1 }).toBe(500);
    client.signOut();
    client.clock.pass(500);
    await expect(answer).rejects.toThrow(StaleSessionError);
    expect(server.seen).toHaveLength(1);
  });
});

test('an end waits for every write that is on its way, and for no read', async () => {
  const answers: (() => void)[] = [];
  // Collects a function for each request that sends its answer later, so the test decides the
  // order in which they finish.
  server.answerWith((response) => void answers.push(() => response.writeHead(200).end('{}')));
  const { api } = client;
  const asked: Promise<unknown>[] = [];
  for (const ask of [
    () => api.getSession('s'),
    () => api.updateInboxItem('a', {}),
    () => api.deletePerson('b'),
  ]) {
    // Waits for each request to arrive before making the next, so that the indexes in `answers`
    // match the order here: 0 is the read, 1 and 2 are the writes.
    asked.push(ask());
    await expect.poll(() => answers.length).toBe(asked.length);
  }
  let isOver = false;
  const ended = api.written().then(() => {
    isOver = true;
  });

  answers[1]?.();
  await asked[1];
  expect(isOver).toBe(false);
  answers[2]?.();
  await ended;
  // The read is answered after `ended` has already resolved, which proves that the end didn't wait
  // for it. It still needs its answer for the last line to finish.
  answers[0]?.();
  await Promise.all(asked);
});

test('an end waits also for a write that has to wait for another', async () => {
  server.answerWith([200, { id: 'a' }], [200, { id: 'b' }]);
  const { api } = client;
  // When `written()` is called, only the first write is on its way; the second starts once the
  // first is answered. Both must have reached the server when the wait is over.
  const renamed = api.updateInboxItem('a', {}).then(() => api.updateInboxItem('b', {}));
  await api.written();
  expect(server.seen).toHaveLength(2);
  await renamed;
});

test('an end waits for the writes of every client that shares in it', async () => {
  server.answerWith([200, { id: 'a' }]);
  // Both clients enter their writes in this one set, so `one` can wait for a write that `other`
  // has made.
  const writes = new Set<Promise<unknown>>();
  const [one, other] = [signedInApi(server.url, { writes }), signedInApi(server.url, { writes })];
  let isAnswered = false;
  void other.api.updateInboxItem('a', {}).then(() => {
    isAnswered = true;
  });
  await one.api.written();
  expect(isAnswered).toBe(true);
});

test('an attempt that takes too long ends the request, and counts as unanswered', async () => {
  server.answerWith(hang);
  const answer = client.api.getSession('s').catch((error) => error);
  // The request must have reached the server before the clock moves, so that the 30 seconds run
  // out during the attempt. One request seen at the end shows that a timeout, unlike a cut
  // connection, is not followed by another try.
  await expect.poll(() => server.seen).toHaveLength(1);
  client.clock.pass(30_000);
  const failure = await answer;
  expect(failure).toMatchObject({ name: 'TimeoutError' });
  expect(isUnanswered(failure)).toBe(true);
  expect(server.seen).toHaveLength(1);
});

// Percent-encoding doesn't help here: dots stay as they are, and a URL drops "." and resolves ".."
// as steps in the path. Such ids have to be refused before anything is sent.
test.each(['.', '..', ''])('the id %j, which would lead to another path, is never sent', async (id) => {
  server.answerWith([200, {}]);
  await expect(client.api.deletePerson(id)).rejects.toThrow('Invalid id.');
  expect(server.seen).toEqual([]);
});

test('the caller’s signal and a deadline also end the wait for a token', async () => {
  const { clock } = client;
  // A token that never comes, so that only the signal or the deadline can end the wait.
  const getSessionToken = () => new Promise<string>(() => {});
  const { request } = createRequests({
    apiUrl: server.url,
    getSessionToken,
    generation: () => 1,
    fetch,
    schedule: clock.schedule,
  });
  await expect(request('GET', '/', { signal: AbortSignal.abort() })).rejects.toMatchObject({
    name: 'AbortError',
  });
  const late = request('GET', '/', { deadlineMs: 8000 });
  clock.pass(8000);
  await expect(late).rejects.toMatchObject({ name: 'TimeoutError' });
});

describe('a refused token', () => {
  test('is replaced once', async () => {
    server.answerWith([401], [200, { id: 's' }]);
    await expect(client.api.getSession('s')).resolves.toEqual({ id: 's' });
    expect(tokens()).toEqual(['Bearer token-1', 'Bearer token-2']);

    // `answerWith` also starts `server.seen` afresh, which is why two requests are expected below
    // and not four. The second refusal is final and its code ends up in the message.
    server.answerWith([401], [401, { error: { code: 'expired' } }]);
    await expect(client.api.getSession('s')).rejects.toThrow(/^Quarro API 401 expired$/);
    expect(server.seen).toHaveLength(2);
  });

  test('is not replaced for a sign-in that has ended', async () => {
    server.answerWith((response) => {
      // The sign-in ends before the refusal is sent, so the client gets its 401 when there is no
      // longer a session to fetch a new token for.
      client.signOut();
      response.writeHead(401).end();
    });
    await expect(client.api.getSession('s')).rejects.toThrow(StaleSessionError);
    expect(server.seen).toHaveLength(1);
  });
});

test('work of an earlier sign-in sends nothing', async () => {
  server.answerWith([200, {}]);
  await expect(client.api.recordingTimeline([], undefined, 6)).rejects.toThrow(StaleSessionError);
  expect(server.seen).toEqual([]);
});

// The code is taken from `error` and, if that is null or absent, from `detail`. An `error` that is
// a text still takes precedence, so the code in the `detail` beside it is not used.
test.each<[unknown, string | undefined]>([
  [{ error: { code: 'x', more: 1 } }, 'x'],
  [{ detail: { code: 'x', more: 1 } }, 'x'],
  [{ detail: 'text' }, undefined],
  [{ error: 'text', detail: { code: 'x' } }, undefined],
  [{ error: null, detail: { code: 'x', more: 1 } }, 'x'],
  [undefined, undefined],
])('a refusal that says %j has the code %s', async (body, code) => {
  server.answerWith([404, body]);
  const failure = await client.api.getSession('s').catch((error) => error);
  expect(failure).toBeInstanceOf(QuarroApiError);
  expect(failure).toMatchObject({ status: 404, code, detail: code && { code, more: 1 } });
  expect(failure.message).toBe(code ? `Quarro API 404 ${code}` : 'Quarro API 404');
});

// A reply counts as foreign when a 4xx carries a text that is no JSON, with 413 excepted. It is
// then treated as if the back end had not answered: the 404 page matches no status and leaves the
// outcome unknown, while the JSON 404 is a real refusal. The 502 is not foreign, yet its outcome
// is unknown as well, being 500 or above.
test.each<[number, string, boolean]>([
  [403, '<html>Blocked by your company</html>', true],
  [404, '404 page not found', true],
  [404, '', false],
  [404, '{"detail":"Not Found"}', false],
  // However often it is sent, it stays too large.
  [413, '<html>Request Entity Too Large</html>', false],
  [502, '<html>Bad Gateway</html>', false],
])('a %i that says %j is somebody else’s word: %s', async (status, text, isForeign) => {
  server.answerWith((response) => response.writeHead(status).end(text));
  const failure = await client.api.getSession('s').catch((error) => error);
  expect(failure).toMatchObject({ status, isForeign });
  expect(isUnanswered(failure)).toBe(isForeign);
  expect(isStatus(failure, status)).toBe(!isForeign);
  expect(isTurnedDown(failure)).toBe(!isForeign && status < 500);
  expect(outcomeUnknown(failure)).toBe(isForeign || status >= 500);
});

test('an answer without content is nothing, and one that is no JSON a failure', async () => {
  server.answerWith([204]);
  await expect(client.api.stopSharing('s')).resolves.toBeUndefined();
  server.answerWith((response) => response.end('<html>'));
  await expect(client.api.stopSharing('s')).rejects.toThrow(SyntaxError);
});

test('a large file goes up in pieces, whose end a slow line reaches in time', async () => {
  const pieces: number[] = [];
  const { request } = createRequests({
    apiUrl: server.url,
    generation: () => 1,
    getSessionToken: async () => 'token',
    schedule: client.clock.schedule,
    // Stands in for the network and reads the body as a stream to record the size of each piece.
    // With at most 65,536 bytes in one, a million bytes need at least 16 pieces, and the sum shows
    // that none are lost.
    fetch: async (_address, upload) => {
      for await (const { length } of new Response(upload?.body).body ?? []) pieces.push(length);
      return Response.json({});
    },
  });
  await request('POST', '/', { file: { bytes: new Uint8Array(1_000_000), type: 'text/plain' } });
  expect(Math.max(...pieces)).toBeLessThanOrEqual(65_536);
  expect(pieces.reduce((sum, length) => sum + length)).toBe(1_000_000);
});

test('ids can not change the path, and a query is written like a form', async () => {
  server.answerWith([200, {}]);
  await client.api.setAgentTool('a/b', 'skill', '../x y?', true);
  await client.api.syncItemTags('2026 10', '');
  // The same character is written in two ways: a space becomes `%20` in the path and `+` in the
  // query. The encoded slashes keep each id within its own segment.
  expect(server.seen.map(({ method, path }) => `${method} ${path}`)).toEqual([
    'PUT /agents/desktop/conversations/a%2Fb/tools/skill/..%2Fx%20y%3F',
    'GET /sessions/item-tags/sync?since=2026+10',
  ]);
});

// An API failure is described by status and code, another error by its name alone, and a thrown
// value that is no error by its type. The text of a message stays out of the log.
test.each([
  [new QuarroApiError(500), '500'],
  [new QuarroApiError(404, 'parent_not_found'), '404 parent_not_found'],
  [new StaleSessionError(), 'StaleSessionError'],
  [new Error('the words of a message'), 'Error'],
  ['x', 'string'],
])('%o is logged as %s', (error, text) => {
  expect(describeError(error)).toBe(text);
});

test('only a missing parent is one, and our own faults are no network failures', () => {
  expect(isParentNotFound(new QuarroApiError(404, 'parent_not_found'))).toBe(true);
  expect(isParentNotFound(new QuarroApiError(404))).toBe(false);
  // `fetch` reports a network failure as a `TypeError` too, so the class alone doesn't tell the
  // two apart.
  expect(isUnanswered(new TypeError('x is not a function'))).toBe(false);
  expect(isUnanswered(new QuarroApiError(503))).toBe(false);
  expect(isUnanswered(AbortSignal.abort().reason)).toBe(false);
});
