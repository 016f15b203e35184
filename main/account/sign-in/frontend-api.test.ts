import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { type Loopback, startLoopback } from '../back-end/loopback.fixture.ts';
import { createFrontendApi, type FrontendApi, FrontendApiError, isSessionEnded } from './frontend-api.ts';
import { jwtClaims, jwtExpiresAt } from './session-jwt.ts';

let provider: Loopback;
let fapi: FrontendApi;
let log: string[];

beforeAll(async () => {
  provider = await startLoopback();
  fapi = createFrontendApi({ baseUrl: provider.url, fetch });
});
afterAll(() => provider.close());
beforeEach(() => {
  answerWith({});
  log = [];
  vi.spyOn(console, 'log').mockImplementation((line) => log.push(line));
});

function answerWith(body: unknown, status = 200, headers: Record<string, string> = {}): void {
  const text = typeof body === 'string' ? body : JSON.stringify(body);
  provider.replies[0] = (response) => response.writeHead(status, headers).end(text);
}

function asked() {
  const { method, path, headers, body } = provider.seen.at(-1) ?? {};
  return { method, path, headers, body: String(body) };
}

describe('a request', () => {
  test('is a native one, with the client token as it was received', async () => {
    answerWith({ response: { id: 'in/1' } });
    await fapi.getSignIn('token-1', 'in/1', 'nonce-1');
    expect(asked().path).toBe('/v1/client/sign_ins/in%2F1?rotating_token_nonce=nonce-1&_is_native=true');
    expect(asked().headers).toMatchObject({ authorization: 'token-1', 'clerk-api-version': '2026-08-20' });
    expect(asked().body).toBe('');
  });

  test('is a form, also when it has nothing to say', async () => {
    await fapi.removeSession('token-1', 'session-1');
    expect(asked()).toMatchObject({ method: 'POST', body: '' });
    expect(asked().headers?.['content-type']).toBe('application/x-www-form-urlencoded');

    answerWith({ jwt: 'a.b.c' });
    await fapi.createSessionToken('token-1', 'session-1');
    expect(asked().body).toBe('organization_id=');
  });

  test('carries a picture as a file', async () => {
    await fapi.setProfileImage('token-1', 'session-1', { bytes: Buffer.from('picture'), type: 'image/jpeg' });
    expect(asked().path).toBe('/v1/me/profile_image?_clerk_session_id=session-1&_is_native=true');
    expect(asked().headers?.['content-type']).toMatch(/^multipart\/form-data; boundary=/);
    expect(asked().body).toMatch(
      /name="file"; filename="avatar.jpg"\r\nContent-Type: image\/jpeg\r\n\r\npicture\r\n/,
    );
  });
});

describe('an answer', () => {
  test.each([
    ['client-2', 'client-2'],
    [' Bearer client-2 ', 'Bearer client-2'],
    ['Bearer', undefined],
    [undefined, undefined],
  ])('with the header %j replaces the client token with %j', async (authorization, clientToken) => {
    answerWith({ response: { id: 'in-1' } }, 200, authorization === undefined ? {} : { authorization });
    expect((await fapi.createSignIn({ identifier: 'mika@noriva.example' })).clientToken).toBe(clientToken);
  });

  test('that refuses is told by its status and code', async () => {
    answerWith({ errors: [{ code: 'form_code_incorrect' }, { code: 'other' }] }, 422);
    const refused = fapi.attemptFirstFactor('token-1', 'in-1', { strategy: 'email_code', code: '000000' });
    await expect(refused).rejects.toEqual(new FrontendApiError(422, 'form_code_incorrect'));
    expect(log).toEqual(['[clerk] sign_in.attempt_first_factor(email_code) 422 form_code_incorrect']);
  });

  test.each([
    ['a sign-in without an id', () => fapi.createSignIn({}), { response: { status: 'complete' } }],
    ['a sign-up without its lists', () => fapi.createSignUp({}), { response: { id: 'up-1' } }],
    ['an empty session token', () => fapi.createSessionToken('t', 's'), { jwt: '' }],
    ['a page instead of a record', () => fapi.getUser('t', 's'), '<html></html>'],
  ])('%s is a failure, although the provider called it a success', async (_what, ask, body) => {
    answerWith(body);
    await expect(ask()).rejects.toEqual(new FrontendApiError(200, 'unexpected_response'));
  });

  test.each([
    ['', true],
    [{ errors: [{ code: 'authentication_invalid' }] }, true],
    ['<html><h1>401 Authorization Required</h1></html>', false],
  ])('of 401 with the body %j ends the session: %s', async (body, ended) => {
    answerWith(body, 401);
    const failure = await fapi.createSessionToken('token-1', 'session-1').catch((refusal) => refusal);
    expect([failure.status, isSessionEnded(failure)]).toEqual([401, ended]);
  });

  test('may hold the user itself or wrap it, with unread fields and missing ones', async () => {
    const user = { id: 'mika', first_name: null, email_addresses: 'none', image_url: 7, extra: true };
    for (const body of [user, { response: user }]) {
      answerWith(body);
      expect((await fapi.getUser('t', 's')).response).toEqual({ id: 'mika', email_addresses: [] });
    }
  });

  test('is logged, except for a session token that came', async () => {
    answerWith({ jwt: 'a.b.c' });
    await fapi.createSessionToken('token-1', 'session-1');
    answerWith('not json', 500);
    await expect(fapi.createSessionToken('token-1', 'session-1')).rejects.toEqual(new FrontendApiError(500));
    expect(log).toEqual(['[clerk] session.token 500']);
  });
});

test('the environment offers the providers that are switched on, and secure addresses alone', async () => {
  const on = { enabled: true, authenticatable: true };
  answerWith({
    user_settings: {
      social: { oauth_google: on, oauth_apple: { ...on, enabled: 'true' }, oauth_other: on, oauth_old: null },
    },
    display_config: {
      terms_url: 'http://noriva.example/terms',
      privacy_policy_url: 'https://noriva.example/privacy',
    },
  });
  expect(await fapi.getEnvironment()).toEqual({
    privacyUrl: 'https://noriva.example/privacy',
    signInProviders: ['oauth_google', 'oauth_other'],
  });
  answerWith({ user_settings: [] });
  expect(await fapi.getEnvironment()).toEqual({ signInProviders: [] });
});

test.each([
  [new FrontendApiError(401), true],
  [new FrontendApiError(404, 'resource_not_found'), true],
  [new FrontendApiError(404, 'other'), false],
  [new FrontendApiError(429), false],
  [new TypeError('fetch failed'), false],
])('%s means that the session is over: %s', (failure, ended) => {
  expect(isSessionEnded(failure)).toBe(ended);
});

test('a session token tells its claims, and an unreadable one tells nothing', () => {
  const jwt = (claims: string) => `head.${Buffer.from(claims).toString('base64url')}.signature`;
  expect(jwtClaims(jwt('{"sub":"mika","exp":1800000000}'))).toEqual({ sub: 'mika', exp: 1_800_000_000 });
  expect(jwtExpiresAt(jwt('{"exp":1800000000}'))).toBe(1_800_000_000_000);
  for (const unreadable of ['', 'a.b.c', jwt('["mika"]'), jwt('{"exp":"soon"}')]) {
    expect(jwtExpiresAt(unreadable)).toBe(0);
  }
});
