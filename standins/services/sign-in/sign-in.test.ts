/*
 * Drives the sign-in services over the network through the application's own API client, so that
 * both sides are tested against each other. Before each test the services start in a new folder
 * with a clock that moves only when a test moves it. Helpers carry a flow through its steps and
 * hand on the client token that comes with each answer. The tests cover codes, client tokens, new
 * accounts, the browser way and the profile.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ENVIRONMENTS } from '../../../main/account/build-settings.ts';
import { clerkFrontendApi } from '../../../main/account/environments.ts';
import { pictureOf } from '../../../main/account/profile/provider-profile.ts';
import { createFrontendApi, type FrontendApi } from '../../../main/account/sign-in/frontend-api.ts';
import { jwtClaims } from '../../../main/account/sign-in/session-jwt.ts';
import { network } from '../network.ts';
import { type Services, startServices } from '../services.ts';

/**
 * Nothing listens here during the tests. It only has to pass the loopback check when a visit
 * starts.
 */
const LISTENER = 'http://127.0.0.1:8765/callback';
const EMAIL = 'mika@aoyama.example';

let folder: string;
let services: Services;
let provider: FrontendApi;
/**
 * The services read this through a closure, so a test moves their time by assigning to it.
 */
let clock: number;

/**
 * Also called in the middle of a test to restart the services. The folder stays the same, so they
 * find their kept state, and the environment gets the origin of the new start.
 */
async function start(): Promise<void> {
  services = await startServices({ folder, now: () => clock });
  vi.stubEnv('NORIVA_SERVICES', services.origin);
}

beforeEach(async () => {
  // A whole number of seconds, so that the rounding down in a session token loses nothing and its
  // expiry can be compared exactly.
  clock = Date.UTC(2026, 8, 1);
  folder = await mkdtemp(join(tmpdir(), 'services-'));
  await start();
  vi.spyOn(console, 'log').mockImplementation(() => {});
  const baseUrl = clerkFrontendApi(ENVIRONMENTS.dev.clerkPublishableKey);
  provider = createFrontendApi({ baseUrl, fetch: network.fetch });
});

afterEach(async () => {
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
  // The services stop before their folder is removed, since they keep their state in it.
  await services.stop();
  await rm(folder, { recursive: true });
});

interface Flow {
  id: string;
  token: string;
}

/**
 * Begins an attempt and has a code sent for it. No client token goes in, so each call makes a new
 * client. The returned token is the one from the second answer, as the first was exchanged by
 * then.
 */
async function askForCode(email = EMAIL): Promise<Flow> {
  const { response, clientToken = '' } = await provider.createSignIn({ identifier: email });
  const address = response.supported_first_factors.find(({ strategy }) => strategy === 'email_code');
  const sent = await provider.prepareFirstFactor(clientToken, response.id, {
    strategy: 'email_code',
    email_address_id: address?.email_address_id ?? '',
  });
  return { id: response.id, token: sent.clientToken ?? '' };
}

/**
 * May be called again with the same flow: the clock stands still, so an exchanged token has an age
 * of 0 ms and stays within the allowance.
 */
function enter(code: string, { id, token }: Flow) {
  return provider.attemptFirstFactor(token, id, { strategy: 'email_code', code });
}

async function signIn() {
  const { response, clientToken = '' } = await enter('424242', await askForCode());
  return { session: response.created_session_id ?? '', token: clientToken };
}

describe('a code by e-mail', () => {
  it('is used up by wrong tries, and a new one signs in', async () => {
    const flow = await askForCode();
    // The three wrong codes take the tries from 3 to 0. The right code then fails with another
    // error, because the code is used up before it is compared.
    for (const code of ['000000', '111111', '222222']) {
      await expect(enter(code, flow)).rejects.toMatchObject({ code: 'form_code_incorrect' });
    }
    await expect(enter('424242', flow)).rejects.toMatchObject({ code: 'verification_failed' });

    // A new attempt with a code of its own, which has three tries again.
    const { response } = await enter('424242', await askForCode());
    expect(response).toMatchObject({ status: 'complete', identifier: EMAIL });
  });

  it('is refused on demand', async () => {
    const flow = await askForCode();
    const attempt = 'POST /v1/client/sign_ins/{id}/attempt_first_factor';
    // The route is named by its pattern, not by the address of this attempt.
    services.disturb(attempt, { status: 429, detail: { code: 'too_many_requests' } });
    await expect(enter('424242', flow)).rejects.toMatchObject({ status: 429, code: 'too_many_requests' });
    // Passes only if the disturbance lasted for one request and left the code alone, since a right
    // code works just once.
    expect((await enter('424242', flow)).response.status).toBe('complete');
  });
});

describe('a client token', () => {
  it('serves requests that raced, and is refused later', async () => {
    const { session, token } = await signIn();
    // Both requests carry the same token. Whichever is answered first marks it as exchanged, and
    // the other is still accepted. Each answer brings a token of its own.
    const [read, minted] = await Promise.all([
      provider.getUser(token, session),
      provider.createSessionToken(token, session),
    ]);
    // Exactly the allowance: an age of 10,000 ms is no longer less than 10,000, so the old token
    // is refused at this very moment.
    clock += 10_000;

    await expect(provider.getUser(token, session)).rejects.toMatchObject({ status: 401 });
    // These two were never exchanged, so they have no age and the moved clock doesn't touch them.
    for (const { clientToken = '' } of [read, minted]) {
      await expect(provider.getUser(clientToken, session)).resolves.toBeDefined();
    }
  });

  it('is still good after a restart of the services', async () => {
    const { session, token } = await signIn();
    await services.stop();
    await start();
    // The token was handed out before the restart, so this fails if the clients aren't kept.
    const { response } = await provider.createSessionToken(token, session);
    expect(jwtClaims(response)).toMatchObject({ sub: 'user_mika', exp: clock / 1000 + 60 });
  });

  it('ends with its session', async () => {
    const { session, token } = await signIn();
    await provider.removeSession(token, session);
    // The old client token is still within its allowance. The refusal is therefore about the
    // session, which the error code shows: a bad token would give a 401 instead.
    await expect(provider.createSessionToken(token, session)).rejects.toMatchObject({
      code: 'resource_not_found',
    });
  });
});

describe('a new account', () => {
  it('is asked for its fields, then for the code', async () => {
    // Nobody has this address yet, as the refused sign-in shows first.
    const email = 'new@person.example';
    await expect(provider.createSignIn({ identifier: email })).rejects.toMatchObject({
      code: 'form_identifier_not_found',
    });

    const begun = await provider.createSignUp({ email_address: email });
    // The order counts: it is the one in which the services ask for the fields.
    expect(begun.response.missing_fields).toEqual(['first_name', 'last_name', 'legal_accepted']);
    const fields = { first_name: 'Noor', last_name: 'Haddad', legal_accepted: 'true' };
    const told = await provider.updateSignUp(begun.clientToken ?? '', begun.response.id, fields);
    // With every field told, the address is still unverified, so the account doesn't exist yet.
    expect(told.response).toMatchObject({ missing_fields: [], unverified_fields: ['email_address'] });

    const sent = await provider.prepareSignUpVerification(told.clientToken ?? '', begun.response.id);
    const done = await provider.attemptSignUpVerification(
      sent.clientToken ?? '',
      begun.response.id,
      '424242',
    );
    expect(done.response.status).toBe('complete');
    // The new session is used at once, which shows that a person was recorded along with it.
    const { response } = await provider.getUser(
      done.clientToken ?? '',
      done.response.created_session_id ?? '',
    );
    expect(response).toMatchObject({ first_name: 'Noor', has_image: false });
  });

  it('needs nothing but the code when nothing is asked', async () => {
    // Set before the sign-up begins. The address stays unverified, since that doesn't depend on
    // the fields asked for.
    services.signIn.askedOfNewAccounts = [];
    const { response } = await provider.createSignUp({ email_address: 'new@person.example' });
    expect(response).toMatchObject({ missing_fields: [], unverified_fields: ['email_address'] });
  });
});

describe('Google or Apple in the browser', () => {
  /** Chooses an account on the provider's page, as a click on its button does. */
  async function visit(account: string) {
    const { response, clientToken = '' } = await provider.createSignIn({
      strategy: 'oauth_google',
      redirect_url: LISTENER,
    });
    const page = response.first_factor_verification?.external_verification_redirect_url ?? '';
    // For an empty account this finds the Cancel button, whose value is empty.
    expect(await (await network.fetch(page)).text()).toContain(`value="${account}"`);
    // The redirect isn't followed, so that its location can be read.
    const answer = await network.fetch(page, {
      method: 'POST',
      body: new URLSearchParams({ account }),
      redirect: 'manual',
    });
    const back = new URL(answer.headers.get('location') ?? '');
    // Compared without the query, because the nonce has been added there.
    expect(`${back.origin}${back.pathname}`).toBe(LISTENER);
    return {
      id: response.id,
      token: clientToken,
      nonce: back.searchParams.get('rotating_token_nonce') ?? '',
    };
  }

  // One row for each outcome: an address with an account signs in, one known only to the provider
  // can be transferred to a new account, and an empty one means that the person cancelled.
  it.each([
    ['jonas@weber.example', { status: 'complete', first_factor_verification: { status: 'verified' } }],
    ['lena@hoffmann.example', { first_factor_verification: { status: 'transferable' } }],
    ['', { first_factor_verification: { status: 'failed', error: { code: 'oauth_access_denied' } } }],
  ])('tells what came of choosing "%s", to who brings the nonce', async (account, outcome) => {
    const { id, token, nonce } = await visit(account);
    // The choice has been made by now, but a wrong nonce reveals nothing of it: the request
    // succeeds and the status stays as it was.
    const guessed = await provider.getSignIn(token, id, 'guessed');
    expect(guessed.response.first_factor_verification?.status).toBe('unverified');
    expect((await provider.getSignIn(token, id, nonce)).response).toMatchObject(outcome);
  });

  it('makes an account for a newcomer whose address is known to be theirs', async () => {
    // Leaves out the acceptance of the terms, which a transfer doesn't tell. If it were asked for,
    // the sign-up would remain incomplete.
    services.signIn.askedOfNewAccounts = ['first_name', 'last_name'];
    const { id, token, nonce } = await visit('lena@hoffmann.example');
    const { clientToken } = await provider.getSignIn(token, id, nonce);
    // Sent with the client's token, because the visit that ended as transferable belongs to that
    // client.
    const { response } = await provider.createSignUp({ transfer: 'true' }, clientToken);
    expect(response).toMatchObject({ status: 'complete', first_name: 'Lena', unverified_fields: [] });
  });
});

it('takes a new name and a new picture', async () => {
  const { session, token } = await signIn();
  const renamed = await provider.updateUser(token, session, { first_name: 'Mika', last_name: 'Mori' });
  const bytes = new Uint8Array([1, 2, 3]);
  // Carries the same token as the renaming before it, which the standing clock allows.
  await provider.setProfileImage(token, session, { bytes, type: 'image/jpeg' });

  const { response } = await provider.getUser(renamed.clientToken ?? '', session);
  expect(response.last_name).toBe('Mori');
  // Loaded without any token. The bytes must survive their way through base64: 1, 2, 3 are kept as
  // "AQID" and come back the same.
  const picture = await network.fetch(pictureOf(response) ?? '');
  expect(picture.headers.get('content-type')).toBe('image/jpeg');
  expect(new Uint8Array(await picture.arrayBuffer())).toEqual(bytes);
});
