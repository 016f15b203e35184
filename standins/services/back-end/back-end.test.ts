/*
 * Drives the back end through requests, the way a client would. Before each test a fresh temporary
 * folder and new services are set up, and a client with one session is pushed in directly, which
 * takes the place of signing in. Requests go through one helper that sends a token for that
 * session unless a test passes another. The clock stands still at one moment, so a token's age
 * depends only on the time it is made with.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ENVIRONMENTS } from '../../../main/account/build-settings.ts';
import { network } from '../network.ts';
import { type Services, startServices } from '../services.ts';
import { sessionToken } from '../sign-in/session-token.ts';

const NOW = Date.UTC(2026, 8, 1);
const JONAS = 'user_jonas';

let folder: string;
let services: Services;

/**
 * Also called in the middle of a test, after a stop: the new services then work on the same
 * folder, and their origin takes the place of the old one.
 */
async function start(): Promise<void> {
  services = await startServices({ folder, now: () => NOW });
  vi.stubEnv('NORIVA_SERVICES', services.origin);
}

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'services-'));
  await start();
  services.signIn.clients.push({ tokens: [], sessions: [{ id: 'session', personId: JONAS }] });
});

// The services stop before their folder is removed, so none of them is still using it.
afterEach(async () => {
  vi.unstubAllEnvs();
  await services.stop();
  await rm(folder, { recursive: true });
});

/**
 * Without a body the content type is left out too; the back end parses a body only if that header
 * is exactly `application/json`.
 */
function ask(method: string, path: string, body?: object, token = sessionToken(JONAS, 'session', NOW)) {
  return network.fetch(new URL(path, ENVIRONMENTS.dev.apiUrl), {
    method,
    headers: { authorization: `Bearer ${token}`, ...(body && { 'content-type': 'application/json' }) },
    body: body && JSON.stringify(body),
  });
}

it('serves only session tokens that are current', async () => {
  // The old token is made 60 seconds before the services' clock, and the signed-out one names a
  // session that no client holds.
  const tokens = {
    good: sessionToken(JONAS, 'session', NOW),
    old: sessionToken(JONAS, 'session', NOW - 60_000),
    signedOut: sessionToken(JONAS, 'another session', NOW),
    none: '',
  };
  const statuses = Object.entries(tokens).map(async ([name, token]) => [
    name,
    (await ask('GET', '/experiments', undefined, token)).status,
  ]);
  expect(Object.fromEntries(await Promise.all(statuses))).toEqual({
    good: 200,
    old: 401,
    signedOut: 401,
    none: 401,
  });
});

it('knows a user once created, also after a restart', async () => {
  expect((await ask('GET', '/users')).status).toBe(404);
  expect((await ask('POST', '/users', {})).status).toBe(200);
  expect((await ask('POST', '/users', {})).status).toBe(409);

  await services.stop();
  await start();
  // The token that `ask` sends names this session, so the new services have to hold it as well.
  services.signIn.clients.push({ tokens: [], sessions: [{ id: 'session', personId: JONAS }] });
  expect(await (await ask('GET', '/users')).json()).toMatchObject({ displayName: 'Jonas Weber' });
});

it('merges settings by key, and first steps one by one', async () => {
  await ask('PATCH', '/users/settings', {
    extras: { language: 'de', personalization: { a: 1 }, learnDesktop: { done: { ask: true } } },
  });
  await ask('PATCH', '/users/settings', {
    extras: { personalization: { b: 2 }, learnDesktop: { introDone: true, done: { todo: true } } },
  });
  // `personalization` is replaced as a whole, so `a` is gone, while `language` stays because the
  // second change doesn't name it. Only `done` is merged a level deeper.
  expect(await (await ask('GET', '/users/settings')).json()).toEqual({
    extras: {
      language: 'de',
      personalization: { b: 2 },
      learnDesktop: { introDone: true, done: { ask: true, todo: true } },
    },
  });
});

describe('on demand', () => {
  it('refuses the next requests to a route, and no other', async () => {
    // The first and third requests use up the two refusals; the one for settings in between
    // doesn't count towards them.
    services.disturb('GET /experiments', { status: 500 }, 2);
    const statuses = [];
    for (const path of ['/experiments', '/users/settings', '/experiments', '/experiments']) {
      statuses.push((await ask('GET', path)).status);
    }
    expect(statuses).toEqual([500, 200, 500, 200]);
  });

  it.each([
    ['cut' as const, 404],
    ['answer lost' as const, 200],
  ])('fails a request: %s', async (disturbance, status) => {
    services.disturb('POST /users', disturbance);
    await expect(ask('POST', '/users', {})).rejects.toThrow(TypeError);
    // The caller sees the same error in both cases. This request tells them apart: after a cut the
    // user was never created, after a lost answer it was.
    expect((await ask('GET', '/users')).status).toBe(status);
  });

  it('never answers', async () => {
    services.disturb('GET /users', 'silence');
    const signal = AbortSignal.timeout(50);
    const url = new URL('/users', ENVIRONMENTS.dev.apiUrl);
    await expect(network.fetch(url, { signal })).rejects.toMatchObject({ name: 'TimeoutError' });
  });

  it('answers late, with what was true when it was asked', async () => {
    const held = services.hold('GET /users/settings');
    const early = ask('GET', '/users/settings');
    // Without this wait the change below could reach the services before the early request does,
    // and the test would prove nothing.
    await held.arrived;
    await ask('PATCH', '/users/settings', { extras: { language: 'ja' } });
    held.release();
    expect(await (await early).json()).toEqual({ extras: { learnDesktop: { introDone: true } } });
  });

  it('wants a route that exists', () => {
    expect(() => services.disturb('GET /user', 'cut')).toThrow('GET /user');
  });
});
