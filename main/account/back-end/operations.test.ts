import { afterAll, beforeEach, describe, expect, test } from 'vitest';
import { createHandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import { type Reply, type SignedInApi, signedInApi, startLoopback } from './loopback.fixture.ts';
import { hearingTimeoutMs } from './product-ai.ts';
import { chatTitle, localChatRecord, resumeMark } from './sessions.ts';
import { createSignedStorage } from './signed-storage.ts';

const server = await startLoopback();
afterAll(server.close);

let client: SignedInApi;
beforeEach(() => {
  client = signedInApi(server.url);
});

const sent = () => server.seen.map(({ json }) => json);
const asked = () => server.seen.map(({ method, path }) => `${method} ${path}`);

describe('deleting sessions', () => {
  const ids = Array.from({ length: 12 }, (_, index) => `s${index}`);
  const deleted = (list: string[]) => list.map((sessionId) => ({ sessionId, status: 200 }));
  const answer = (from: number, to: number): Reply => [200, { results: deleted(ids.slice(from, to)) }];

  test('goes in batches, of which one may fail', async () => {
    server.answerWith(answer(0, 5), [500], answer(10, 12));
    const results = await client.api.deleteSessions(ids);
    expect(sent()).toEqual(
      [ids.slice(0, 5), ids.slice(5, 10), ids.slice(10)].map((sessionIds) => ({ sessionIds })),
    );
    expect(results).toEqual([
      ...deleted(ids.slice(0, 5)),
      ...ids.slice(5, 10).map((sessionId) => ({ sessionId, status: 0 })),
      ...deleted(ids.slice(10)),
    ]);
  });

  test('fails when no batch was answered, or the sign-in has ended', async () => {
    server.answerWith([500, { error: { code: 'first' } }], [503], [503]);
    await expect(client.api.deleteSessions(ids)).rejects.toThrow('500 first');
    server.answerWith(answer(0, 5), (response) => {
      client.signOut();
      response.writeHead(500).end();
    });
    await expect(client.api.deleteSessions(ids)).rejects.toThrow('no longer current');
    expect(server.seen).toHaveLength(2);
  });

  test('without any asks for nothing', async () => {
    server.answerWith([500]);
    await expect(client.api.deleteSessions([])).resolves.toEqual([]);
    expect(server.seen).toEqual([]);
  });
});

test('only a bad rating carries its reasons', async () => {
  server.answerWith([200, {}]);
  const why = { reason: 'too_long', comment: '', allowReview: false } as const;
  await client.api.setReplyFeedback('s', 't', { rating: 'down', ...why });
  await client.api.setReplyFeedback('s', 't', { rating: 'up', ...why });
  await client.api.setReplyFeedback('s', 't');
  expect(sent()).toEqual([
    { sessionId: 's', taskId: 't', rating: 'down', reason: 'too_long', allowReview: false },
    { sessionId: 's', taskId: 't', rating: 'up' },
    { sessionId: 's', taskId: 't', rating: null },
  ]);
});

test('fields without a value stay out of a body, and lists only go when they hold something', async () => {
  server.answerWith([200, {}]);
  await client.api.createChatSession('key');
  await client.api.sendAgentMessage('s', {
    clientMessageId: 'm',
    text: '',
    attachmentIds: [],
    interject: false,
  });
  expect(sent()).toEqual([
    {
      title: chatTitle(),
      description: 'Noriva AI',
      numOfSpeakers: 1,
      sessionType: 'chat',
      device_recording_key: 'key',
    },
    { clientMessageId: 'm', text: '' },
  ]);
});

test.each([
  ['2026-10-05T09:00:00.123Z', true],
  ['2026-10-05T09:00:00Z', false],
  ['2026-10-05T09:00:00.123+00:00', false],
  [1_767_000_000_000, false],
])('%s as a mark to go on from: %s', (mark, accepted) => {
  expect(resumeMark(mark)).toBe(accepted ? mark : undefined);
});

test('a chat that is on its way is listed under its own id', () => {
  const now = new Date(2026, 0, 5, 23, 30);
  expect(localChatRecord('c', undefined, now)).toMatchObject({
    id: 'c',
    title: 'Noriva AI Chat 2026-01-05',
    state: { localOnly: true },
    createTime: now.toISOString(),
  });
});

describe('a chat task', () => {
  test.each<[Reply, string]>([
    [[200, { task: { status: 'queued' } }], 'queued'],
    [[200, {}], 'completed'],
    [[204], 'completed'],
    [[409], 'running'],
    [[404], 'completed'],
  ])('that is deleted with the answer %j is %s', async (reply, status) => {
    server.answerWith(reply);
    await expect(client.api.deleteChatTask('s', 't')).resolves.toBe(status);
  });

  test('is listed when it can be read', async () => {
    server.answerWith([200, { version: '3', tasks: [{ id: 't', status: 'queued' }, { id: 'u' }] }]);
    const { version, tasks } = await client.api.listChatQueue('s');
    expect([version, tasks.map(({ id }) => id)]).toEqual([0, ['t']]);
  });

  test('is unknown only when the back end says so', async () => {
    server.answerWith([404]);
    await expect(client.api.isChatTaskKnown('s', 't')).resolves.toBe(false);
    server.answerWith([500]);
    await expect(client.api.isChatTaskKnown('s', 't')).rejects.toThrow('500');
  });
});

describe('a suggested next message', () => {
  test.each<[Reply, string | null]>([
    [[200, { suggestion: '  Thanks! ' }], 'Thanks!'],
    [[200, { suggestion: '   ' }], null],
    [[200, { suggestion: 4 }], null],
    [[500], null],
  ])('from %j is %j', async (reply, text) => {
    server.answerWith(reply);
    await expect(client.api.suggestNextMessage({})).resolves.toBe(text);
  });

  test('that comes late is none', async () => {
    server.answerWith(() => {});
    const suggestion = client.api.suggestNextMessage({});
    await expect.poll(() => server.seen).toHaveLength(1);
    client.clock.pass(4_000);
    await expect(suggestion).resolves.toBeNull();
  });
});

test('a place map says where it lies, or is none', async () => {
  const place = {
    sessionId: 's',
    eventId: 'e',
    index: 0,
    width: 320,
    theme: 'dark',
    language: 'en-US',
  } as const;
  server.answerWith((response) =>
    response.writeHead(200, { 'X-Map-Center': '35,139', 'X-Map-Zoom': '12' }).end('png'),
  );
  const map = await client.api.getPlaceMap(place);
  expect(map).toEqual({ png: new TextEncoder().encode('png'), center: '35,139', zoom: '12' });
  expect(server.seen[0]?.headers.accept).toBe('image/png');
  server.answerWith((response) => response.writeHead(200, { 'X-Map-Center': '35,139' }).end('png'));
  await expect(client.api.getPlaceMap(place)).rejects.toThrow('502 MAP_UNAVAILABLE');
});

test('a transcription session needs its address and token, and keeps only texts', async () => {
  const session = { connectionId: 'c', url: 'wss://scribe', token: 't' };
  server.answerWith([
    200,
    { ...session, keytermLibrary: ['Noriva', 3], spellings: { noreeva: 'Noriva', x: 1 } },
  ]);
  await expect(client.api.mintScribeSession({})).resolves.toEqual({
    ...session,
    keytermLibrary: ['Noriva'],
    spellings: { noreeva: 'Noriva' },
  });
  server.answerWith([200, { ...session, token: undefined }]);
  await expect(client.api.mintScribeSession({})).rejects.toThrow('Invalid Scribe session');
});

test('ten seconds of speech may take a second longer', () => {
  expect(hearingTimeoutMs(320_000)).toBe(21_000);
});

describe('the account’s user', () => {
  test.each<[string, Reply[], string[]]>([
    ['is there', [[200, {}]], ['GET /users']],
    ['is made', [[404], [201, {}]], ['GET /users', 'POST /users']],
    ['is made elsewhere meanwhile', [[404], [409], [200, {}]], ['GET /users', 'POST /users', 'GET /users']],
  ])('%s', async (_, replies, requests) => {
    server.answerWith(...replies);
    await client.api.ensureUser();
    expect(asked()).toEqual(requests);
  });

  test('is not made when it can not be looked up', async () => {
    server.answerWith([500]);
    await expect(client.api.ensureUser()).rejects.toThrow('500');
    expect(asked()).toEqual(['GET /users']);
  });
});

describe('everybody the user knows', () => {
  test('is read page after page', async () => {
    server.answerWith(
      [200, { items: [{ id: 'a' }], nextCursor: { updatedAt: '2026', id: 'a' } }],
      [200, { items: [{ id: 'b' }], nextCursor: null }],
    );
    await expect(client.api.listPersons()).resolves.toEqual([{ id: 'a' }, { id: 'b' }]);
    expect(asked()).toEqual([
      'GET /users/persons/sync?limit=200',
      'GET /users/persons/sync?limit=200&updatedAfter=2026&cursorId=a',
    ]);
  });

  test('has an end', async () => {
    server.answerWith([200, { items: [], nextCursor: { updatedAt: '2026', id: 'a' } }]);
    await expect(client.api.listPersons()).rejects.toThrow('500');
    expect(server.seen).toHaveLength(50);
  });
});

test.each([
  [
    { used: 5, limit: -1, state: 'ok' },
    { used: 5, limit: null, full: false },
  ],
  [
    { used: 5, limit: 4, state: 'over_limit' },
    { used: 5, limit: 4, full: true },
  ],
])('storage of %j is %j', async (storageBytes, storage) => {
  server.answerWith([200, { usage: { storageBytes } }]);
  await expect(client.api.getCloudStorage()).resolves.toEqual(storage);
});

describe('files', () => {
  test('are fetched and sent over https only', async () => {
    server.answerWith([200, { a: 'https://storage/a', b: 'http://storage/b', c: 3 }]);
    await expect(client.api.getFileUrls(['a', 'b', 'c'])).resolves.toEqual({ a: 'https://storage/a' });
    await expect(client.api.getFilePutUrl('a', 9)).resolves.toBe('https://storage/a');
    await expect(client.api.getFilePutUrl('b', 9)).rejects.toThrow('500');
  });

  test('are deleted in batches until one fails', async () => {
    const ids = Array.from({ length: 250 }, (_, index) => `f${index}`);
    server.answerWith([200, { f0: 204 }], [200, { f100: 404 }], [200, { f200: 204 }]);
    await expect(client.api.deleteFiles(ids)).resolves.toEqual({ f0: 204, f100: 404, f200: 204 });
    server.answerWith([200, {}], [500]);
    await expect(client.api.deleteFiles(ids)).rejects.toThrow('500');
    expect(server.seen).toHaveLength(2);
  });

  test('need their directory, which may be there already', async () => {
    server.answerWith([409]);
    await client.api.createRootDirectory();
    expect(sent()).toEqual([{ path: '/' }]);
    server.answerWith([403]);
    await expect(client.api.createDirectory('/x')).rejects.toThrow('403');
  });
});

test('dictation settings that can not be saved are none', async () => {
  const settings = { cleanup: 'light', languages: 'auto', historyDays: 30, keepAudio: true };
  server.answerWith([200, settings]);
  await expect(client.api.putDictationSettings({})).resolves.toEqual(settings);
  server.answerWith([200, { ...settings, historyDays: undefined }]);
  await expect(client.api.putDictationSettings({})).resolves.toBeNull();
  server.answerWith([500]);
  await expect(client.api.putDictationSettings({})).resolves.toBeNull();
});

describe('the device service', () => {
  const query = { userId: 'u', deviceId: 'd', sn: 's' };

  test.each([
    [
      { success: true, data: { isBinding: true, bindKey: 'k' } },
      { isBinding: true, bindKey: 'k' },
    ],
    [{ isBinding: false, bindKey: 3 }, { isBinding: false }],
  ])('says of a ring %j', async (answer, binding) => {
    server.answerWith([200, answer]);
    await expect(client.api.ringBindStatus(query)).resolves.toEqual(binding);
    expect(asked()).toEqual(['POST /ostrel/api/device/app/bind-status']);
    expect(server.seen[0]?.headers.authorization).toBe('Bearer token-1');
  });

  test('lists the rings that are bound', async () => {
    const ring = { deviceType: 2, bindStatus: 1, bluetoothMac: 'aa:bb:cc:dd:ee:0f', deviceName: 'Ring' };
    const others = [
      { ...ring, delStatus: 1 },
      { ...ring, bluetoothMac: '00:00:00:00:00:00' },
      { ...ring, deviceType: 1 },
      null,
    ];
    server.answerWith([200, { success: true, data: [...others, ring, { ...ring, deviceName: null }] }]);
    await expect(client.api.listBoundRings()).resolves.toEqual([
      { mac: 'AA:BB:CC:DD:EE:0F', name: 'Ring' },
      { mac: 'AA:BB:CC:DD:EE:0F', name: '' },
    ]);
    server.answerWith([200, { success: false }]);
    await expect(client.api.listBoundRings()).rejects.toThrow('Invalid bound ring list');
    await expect(client.api.ringBindStatus(query)).rejects.toThrow('Invalid ring bind status');
  });
});

describe('signed storage', () => {
  const address = () => `${server.url}/signed?signature=1`;

  test('takes a file without the account’s token', async () => {
    server.answerWith([200]);
    await client.api.uploadObject(address(), new Blob(['x'.repeat(200_000)]), 'audio/mp4');
    const [request] = server.seen;
    expect([request?.method, request?.body.toString()]).toEqual(['PUT', 'x'.repeat(200_000)]);
    expect(request?.headers).toMatchObject({ 'content-type': 'audio/mp4', 'content-length': '200000' });
    expect(request?.headers.authorization).toBeUndefined();
    server.answerWith([403]);
    await expect(client.api.uploadObject(address(), new Blob([]), 'audio/mp4')).rejects.toThrow('403');
  });

  test('gives the beginning of a text, also from a server that sends everything', async () => {
    server.answerWith((response) => response.end(`\uFEFF${'é'.repeat(5_000)}`));
    await expect(client.api.downloadText(address(), 1_000)).resolves.toBe(`${'é'.repeat(498)}\uFFFD`);
    expect(server.seen[0]?.headers.range).toBe('bytes=0-999');
  });

  test('is given up once no byte has moved for a minute', async () => {
    server.answerWith(() => {});
    const upload = client.api.uploadObject(address(), new Blob(['x']), 'audio/mp4').catch((error) => error);
    await expect.poll(() => server.seen).toHaveLength(1);
    client.clock.pass(60_000);
    expect(await upload).toMatchObject({ name: 'TypeError', message: 'terminated' });

    server.answerWith((response) => response.write('first'));
    const chunks = (await client.api.downloadStream(address())).getReader();
    expect(Buffer.from((await chunks.read()).value ?? []).toString()).toBe('first');
    const next = chunks.read().catch((error) => error);
    await expect.poll(() => client.clock.untilNext(), { interval: 1 }).toBe(60_000);
    client.clock.pass(60_000);
    expect(await next).toMatchObject({ name: 'TypeError', message: 'terminated' });
  });

  test('goes on for as long as a large file in memory moves', async () => {
    const clock = createHandClock();
    const slowly: typeof fetch = async (_address, upload) => {
      for await (const piece of new Response(upload?.body).body ?? []) clock.pass(piece.length / 100);
      upload?.signal?.throwIfAborted();
      return new Response();
    };
    const { uploadObject } = createSignedStorage({ fetch: slowly, schedule: clock.schedule });
    await expect(
      uploadObject(address(), new Blob([new Uint8Array(40e6)]), 'audio/mp4'),
    ).resolves.toBeUndefined();
  });

  test.each([0, 2])(
    'lets go of the connection of a download that is cancelled after %i reads',
    async (reads) => {
      let isClosed = false;
      server.answerWith((response) => response.on('close', () => (isClosed = true)).write('first'));
      const chunks = (await client.api.downloadStream(address())).getReader();
      if (reads > 0) await chunks.read();
      if (reads > 1) void chunks.read();
      await chunks.cancel();
      await expect.poll(() => isClosed).toBe(true);
    },
  );

  test('waits for a reader that takes its time', async () => {
    server.answerWith((response) => response.end('everything'));
    const stream = await client.api.downloadStream(address());
    client.clock.pass(600_000);
    expect(await new Response(stream).text()).toBe('everything');
  });
});

describe('the user’s computers', () => {
  const request = {
    id: 'r',
    conversationId: 'c',
    kind: 'permission',
    title: 'Run a command',
    payloadHash: 'h',
    options: [{ id: 'once', label: 'Allow', kind: 'allow_once' }],
  };

  test('come with what the product’s own AI asks', async () => {
    const devices = [{ deviceId: 'd' }];
    const requests = [
      { provider: 'claude', request },
      { provider: 'noriva', request, deviceName: 'Studio' },
      { provider: 'noriva', request: { id: 'r' } },
      null,
    ];
    server.answerWith([200, { devices, requests }]);
    const fleet = await client.api.readDesktopFleet();
    expect(fleet).toMatchObject({ devices, plans: [], ownRequests: [{ computer: 'Studio' }] });
    expect(fleet.ownRequests).toHaveLength(1);
    server.answerWith([200, { devices, plans: null, requests: requests.slice(0, 1) }]);
    await expect(client.api.readDesktopFleet()).resolves.toEqual({ devices, plans: [] });
  });
});
