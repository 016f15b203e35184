/*
 * Plays whole sign-ins against the service: each test starts one or more runs from a fresh
 * setting, calls the service as the sign-in screen would, and checks the published states, the
 * stored credential or the requests that reached the provider. Runs within one test share a vault
 * path, so a second run stands for a restart of the application. Races are staged by holding back
 * an answer, silencing a route or cutting the network, and then letting another action overtake
 * the first.
 */
import { existsSync, mkdirSync, rmSync } from 'node:fs';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { EMAILED_CODE } from '../../../standins/services/sign-in/emailed-code.ts';
import type { AuthState } from './auth-state.ts';
import { gate, MIKA, type SignInSetting, signInSetting } from './sign-in.fixture.ts';
import { BrowserUnavailableError } from './sign-in-errors.ts';

let setting: SignInSetting;
beforeEach(async () => {
  setting = await signInSetting();
});

const environment = 'staging';
/**
 * Carries neither `busy` nor `error`, so a `toEqual` against it also proves that the request is
 * over and that no earlier message is left on the screen.
 */
const CODE_STEP = { status: 'signing_in', step: 'email_code', environment };
const FAILED = 'Sign-in failed. Check your connection and try again.';

describe('signing in with a code', () => {
  test('restores the sign-in at the next start, without a network', async () => {
    const { auth, states } = setting.run();
    // Typed in capitals on purpose: the code step repeats the address as typed, while the account
    // further down has it in lower case.
    expect(await auth.sendEmailCode(MIKA.toUpperCase())).toEqual({ ...CODE_STEP, email: MIKA.toUpperCase() });
    expect(await auth.submitEmailCode('000000')).toEqual({
      ...CODE_STEP,
      email: MIKA.toUpperCase(),
      error: 'That code is not right. Check the email and try again.',
    });
    // A wrong code does not end the attempt, so the right one is accepted at the same step.
    await auth.submitEmailCode(EMAILED_CODE);
    expect(states.at(-1)).toMatchObject({
      status: 'signed_in',
      account: { name: 'Mika Aoyama', email: MIKA },
    });

    // With the network gone before the second run starts, its account can only come from the vault
    // file that the first run wrote.
    setting.services.unplug();
    const restarted = setting.run();
    expect(await restarted.auth.init()).toMatchObject({
      status: 'signed_in',
      account: { name: 'Mika Aoyama' },
    });
    // `init` asks for a token only when the stored credential lacks a user id, and no token could
    // arrive here. The id must therefore have been stored at sign-in.
    expect(await restarted.auth.owner()).toMatchObject({ userId: 'user_mika' });
  });

  test('sends another code when the first is used up', async () => {
    const { auth } = setting.run();
    await auth.sendEmailCode(MIKA);
    // Three wrong tries use the code up, so the fourth is refused although its digits are right.
    // After a resend the same digits count as a new code.
    for (let wrong = 0; wrong < 3; wrong++) await auth.submitEmailCode('000000');
    expect(await auth.submitEmailCode(EMAILED_CODE)).toMatchObject({
      error: 'This code can no longer be used. Send a new code.',
    });
    expect(await auth.resendEmailCode()).toEqual({ ...CODE_STEP, email: MIKA });
    expect(await auth.submitEmailCode(EMAILED_CODE)).toMatchObject({ status: 'signed_in' });
  });

  test('stays signed in when a code that was asked for again is answered late', async () => {
    const { auth } = setting.run();
    await auth.sendEmailCode(MIKA);
    const late = gate();
    const route = 'POST /v1/client/sign_ins/{id}/prepare_first_factor';
    setting.services.disturb(route, { heldBy: () => late.opened });
    const resent = auth.resendEmailCode();
    // The first prepare request came from `sendEmailCode`, the second is the resend. Without
    // waiting for it, the right code could be submitted before the resend had left, and nothing
    // would be late.
    await expect
      .poll(() => setting.services.received.filter(({ url }) => /prepare/.test(url.href)))
      .toHaveLength(2);
    await auth.submitEmailCode(EMAILED_CODE);
    late.open();
    // The service reads the state after the work is done, so the late resend reports the sign-in
    // that overtook it and not a code step.
    expect(await resent).toMatchObject({ status: 'signed_in' });
  });

  test('stays signed in when the code was taken in a second window, and the first one’s request fails late', async () => {
    const { auth } = setting.run();
    await auth.sendEmailCode(MIKA);
    setting.services.disturb('POST /v1/client/sign_ins/{id}/attempt_first_factor', 'silence');
    const unanswered = auth.submitEmailCode(EMAILED_CODE);
    // The silence meets one request only. Waiting until it has arrived makes sure that it hits the
    // first submission and that the second is answered.
    await expect.poll(() => setting.services.received.some(({ url }) => /attempt/.test(url.href))).toBe(true);
    expect(await auth.submitEmailCode(EMAILED_CODE)).toMatchObject({ status: 'signed_in' });
    // Now the silent request fails, long after the other one has signed in. Its failure must not
    // replace the signed-in state.
    setting.services.unplug();
    expect(await unanswered).toMatchObject({ status: 'signed_in' });
  });

  test('is nobody’s by the time that anybody hears of a sign-out, also when the credential can not be removed', async () => {
    const { auth } = await setting.signedIn();
    const owners: Promise<unknown>[] = [];
    // The owner is asked for from within the notification, the earliest moment at which a listener
    // can look. The credential has to be out of reach before the change is published.
    auth.onChange(() => owners.push(auth.owner()));
    // A directory in place of the vault file makes removing the file fail, which is why the
    // rejection of `signOut` is swallowed below.
    rmSync(setting.vaultPath);
    mkdirSync(setting.vaultPath);
    await auth.signOut().catch(() => undefined);
    // Two entries: one from the single change that the sign-out published, one asked for
    // afterwards. A second publication would lengthen the list and fail the test.
    expect(await Promise.all([...owners, auth.owner()])).toEqual([undefined, undefined]);
  });

  test('shows only the newest of two attempts', async () => {
    const { auth, states } = setting.run();
    const late = gate();
    // Only the first request is held; the one for the second address passes. The older answer then
    // arrives last, when its attempt is no longer the current one.
    setting.services.disturb('POST /v1/client/sign_ins', { heldBy: () => late.opened });
    const first = auth.sendEmailCode(MIKA);
    await auth.sendEmailCode('jonas@weber.example');
    late.open();
    await first;
    // The whole list is compared, so even a brief state of the first attempt would show up.
    expect(states).toEqual([{ ...CODE_STEP, email: 'jonas@weber.example' }]);
  });

  test.each([
    [
      'a code can not be sent',
      { browserOnly: true },
      'This account cannot get a sign-in code. Continue with Google or Apple.',
    ],
    [
      'a second step is needed',
      { twoStep: true },
      'This account uses two-step verification, which this Noriva app does not support yet.',
    ],
  ] as const)('starts over when %s', async (_why, person, error) => {
    Object.assign(setting.services.signIn.people[0] ?? {}, person);
    const { auth } = setting.run();
    await auth.sendEmailCode(MIKA);
    // Both rows take the same two calls, wherever the attempt breaks off, and the message must
    // still stand after the second.
    expect(await auth.submitEmailCode(EMAILED_CODE)).toEqual({ status: 'signed_out', environment, error });
    expect(await auth.owner()).toBeUndefined();
  });

  test('stores nothing until the back end knows the account, nor without a key store', async () => {
    // Only the first call rejects. Later calls of the mock return undefined, so the second sign-in
    // gets past the back end and reaches the key store.
    const initializeAccount = vi.fn().mockRejectedValueOnce(new TypeError('fetch failed'));
    const { auth } = setting.run({ initializeAccount });
    await auth.sendEmailCode(MIKA);
    expect(await auth.submitEmailCode(EMAILED_CODE)).toMatchObject({ status: 'signed_out', error: FAILED });

    // The vault's cipher looks at this flag whenever it is asked, so the run that is already going
    // notices the change.
    setting.keyStore.locked = true;
    await auth.sendEmailCode(MIKA);
    expect(await auth.submitEmailCode(EMAILED_CODE)).toMatchObject({
      status: 'signed_out',
      error: 'The macOS Keychain is not available, so Noriva cannot store your sign-in securely.',
    });
    // Checked after both failures: neither the refusal by the back end nor the locked key store
    // may leave a file behind.
    expect(existsSync(setting.vaultPath)).toBe(false);
  });
});

describe('an address without an account', () => {
  const lena = 'lena@hoffmann.example';
  // The consent travels as the text 'true', like every other form value.
  const fields = { first_name: 'Lena', last_name: 'Hoffmann', legal_accepted: 'true' };

  test('gets one, step by step', async () => {
    const { auth } = setting.run();
    const asked = await auth.sendEmailCode(lena);
    expect(asked).toMatchObject({
      step: 'account_fields',
      email: lena,
      fields: ['first_name', 'last_name', 'legal_accepted'],
      termsUrl: 'https://shared.clerk.accounts.noriva.example/terms',
    });
    // The value 'no' is not empty, but consent counts only as 'true'. The form is refused before
    // any request, so the state equals the earlier one, generation included, plus the message.
    expect(await auth.submitAccountFields({ ...fields, legal_accepted: 'no' })).toEqual({
      ...asked,
      error: 'Complete the required information to continue.',
    });
    // With no field missing, the address is what remains to be verified. From here on, codes and
    // resends go to the sign-up, because `awaitsCode` answers true.
    expect(await auth.submitAccountFields(fields)).toEqual({ ...CODE_STEP, email: lena });
    expect(await auth.submitEmailCode('000000')).toMatchObject({
      ...CODE_STEP,
      error: expect.stringContaining('not right'),
    });
    expect(await auth.resendEmailCode()).toEqual({ ...CODE_STEP, email: lena });
    expect(await auth.submitEmailCode(EMAILED_CODE)).toMatchObject({
      status: 'signed_in',
      account: { name: 'Lena Hoffmann', email: lena },
    });
  });

  test('takes no fields for an earlier attempt', async () => {
    const { auth } = setting.run();
    const earlier = await auth.sendEmailCode(lena);
    const state = await auth.sendEmailCode(lena);
    // Empties the record of requests, so that the check at the end sees only what the outdated
    // form causes.
    setting.asked();
    const generation = 'generation' in earlier ? earlier.generation : undefined;
    // `toBe` compares identity: the very same state object comes back, so nothing was published in
    // between.
    expect(await auth.submitAccountFields(fields, generation)).toBe(state);
    expect(setting.asked()).toEqual([]);
  });

  test('is signed in to later when the account was made but the back end was away', async () => {
    // Nothing is asked of a new account, so the address leads straight to the code.
    setting.services.signIn.askedOfNewAccounts = [];
    const initializeAccount = vi.fn().mockRejectedValueOnce(new TypeError('fetch failed'));
    const { auth } = setting.run({ initializeAccount });
    await auth.sendEmailCode(lena);
    // The provider has finished the sign-up, but the back end refused. The person stays at a step
    // with no fields to fill in, from which the sign-in can be tried again.
    expect(await auth.submitEmailCode(EMAILED_CODE)).toMatchObject({
      step: 'account_fields',
      fields: [],
      error: FAILED,
    });
    setting.asked();
    expect(await auth.submitAccountFields({})).toMatchObject({ status: 'signed_in' });
    // The finished sign-up is reused from memory. Another request to it would mean updating an
    // account that already exists.
    expect(setting.asked()).not.toContainEqual(expect.stringContaining('sign_ups'));
  });

  test('is refused when the provider asks for something that can not be given here', async () => {
    // This field is not among `ACCOUNT_FIELDS`, so the sign-up gives up before it asks for
    // anything.
    setting.services.signIn.askedOfNewAccounts = ['phone_number'];
    expect(await setting.run().auth.sendEmailCode(lena)).toMatchObject({
      status: 'signed_out',
      error: expect.stringContaining('needs additional verification'),
    });
  });
});

describe('signing in with the browser', () => {
  /** The person chooses an account on the provider's page, which leads the browser back. */
  const choosing = (account: string) => async (page: string) => {
    // Not awaited, since opening a page does not wait for the person on it. An empty account
    // stands for someone who leaves without choosing.
    void setting.fetch(page, { method: 'POST', body: new URLSearchParams({ account }) });
  };

  test('offers what the provider has switched on, and asks again after a failure', async () => {
    const { auth } = setting.run();
    setting.services.disturb('GET /v1/environment', { status: 503 });
    // The failed read yields an empty list and is forgotten, so the next call asks again. The
    // successful one is kept, and the third call needs no request.
    expect(await auth.signInProviders()).toEqual([]);
    expect(await auth.signInProviders()).toEqual(['google', 'apple']);
    setting.asked();
    await auth.signInProviders();
    expect(setting.asked()).toEqual([]);
  });

  test('comes back signed in', async () => {
    const returnedFromBrowser = vi.fn();
    const { auth } = setting.run({ openBrowser: choosing(MIKA), returnedFromBrowser });
    expect(await auth.signInWithBrowser('google')).toMatchObject({
      status: 'signed_in',
      account: { email: MIKA },
    });
    expect(returnedFromBrowser).toHaveBeenCalledOnce();
  });

  test('comes back with an account to complete, for somebody new', async () => {
    const { auth } = setting.run({ openBrowser: choosing('lena@hoffmann.example') });
    // Apple's answer leaves only the consent open, and no code is asked for afterwards: submitting
    // it signs in directly.
    expect(await auth.signInWithBrowser('apple')).toMatchObject({
      step: 'account_fields',
      fields: ['legal_accepted'],
    });
    expect(await auth.submitAccountFields({ legal_accepted: 'true' })).toMatchObject({
      status: 'signed_in',
      account: { name: 'Lena Hoffmann' },
    });
  });

  test('says so when it was not finished there', async () => {
    expect(await setting.run({ openBrowser: choosing('') }).auth.signInWithBrowser('google')).toEqual({
      status: 'signed_out',
      environment,
      error: 'Sign-in was not finished in the browser. Try again.',
    });
  });

  // True once the state offers an address to open by hand, which happens here because
  // `openBrowser` fails.
  const waiting = (state: AuthState) => 'link' in state && state.link !== undefined;
  const openBrowser = async () => {
    throw new BrowserUnavailableError();
  };

  test('gives the address to open by hand when no browser opens, and waits five minutes', async () => {
    const { auth, shown } = setting.run({ openBrowser });
    const attempt = auth.signInWithBrowser('google');
    expect(await shown(waiting)).toMatchObject({ link: expect.stringMatching(/^https:/) });
    // Gives the service a turn of the event loop before the clock is moved by hand. A time limit
    // scheduled only after the move would count from the later time.
    await new Promise(setImmediate);
    // Five minutes are 300,000 ms: at 299,999 the attempt still waits, and one more millisecond
    // ends it.
    setting.clock.pass(5 * 60_000 - 1);
    expect(auth.getState()).toMatchObject({ status: 'signing_in' });
    setting.clock.pass(1);
    expect(await attempt).toMatchObject({ status: 'signed_out', error: 'Sign-in timed out. Try again.' });
  });

  test('can be cancelled and begun again at once', async () => {
    const { auth, states, shown } = setting.run({ openBrowser });
    const attempt = auth.signInWithBrowser('google');
    await shown(waiting);
    await auth.cancelSignIn();
    const again = auth.signInWithBrowser('apple');
    await attempt;
    expect(await shown(waiting)).toMatchObject({ step: 'browser' });
    // One signed-out state, without an error: the one from the cancellation. The end of the
    // cancelled attempt adds none, nor does it disturb the second.
    expect(states.filter(({ status }) => status === 'signed_out')).toEqual([
      { status: 'signed_out', environment },
    ]);
    // Ends the second attempt too, which would otherwise keep waiting on a clock that nobody
    // moves.
    await auth.cancelSignIn();
    await again;
  });

  test('can be begun again while the first attempt is only beginning', async () => {
    const { auth, shown } = setting.run({ openBrowser });
    const attempts = [auth.signInWithBrowser('google'), auth.signInWithBrowser('apple')];
    // Also accepts a signed-out state, so that an attempt that is wrongly ended fails the
    // expectation at once instead of running into the test's time limit.
    expect(await shown((state) => waiting(state) || state.status === 'signed_out')).toMatchObject({
      step: 'browser',
    });
    await auth.cancelSignIn();
    await Promise.all(attempts);
  });
});

describe('signing out', () => {
  test('forgets the credential here and ends the session at the provider', async () => {
    const { auth, vault } = await setting.signedIn();
    const generation = vault.current();
    expect(await auth.signOut()).toEqual({ status: 'signed_out', environment });
    // The generation moves on by exactly one, which outdates whatever still holds the old number.
    expect(vault.current()).toBe(generation + 1);
    // `signOut` does not wait for the provider, so the end of the session has to be polled for.
    await sessionsEnded();
    expect(await setting.run().auth.init()).toEqual({ status: 'signed_out', environment });
  });

  test('changes nothing when it was refused', async () => {
    const { auth, vault } = await setting.signedIn({ beforeSignOut: async () => false });
    // Reads the credential as well as the state, since a refusal must come before anything is
    // removed.
    const before = [auth.getState(), vault.current(), await vault.read()];
    await auth.signOut();
    expect([auth.getState(), vault.current(), await vault.read()]).toEqual(before);
  });

  test('asked for twice ends one sign-in, and never the next one', async () => {
    const { auth } = await setting.signedIn();
    const signedOut = { status: 'signed_out', environment };
    // Both calls note the same generation before either has ended it. Each must still resolve to a
    // plain signed-out state.
    expect(await Promise.all([auth.signOut(), auth.signOut()])).toEqual([signedOut, signedOut]);

    const question = gate();
    // Holds the sign-out at its question, after it has noted the generation it is meant to end.
    const asked = await setting.signedIn({ beforeSignOut: () => question.opened.then(() => true) });
    const late = asked.auth.signOut();
    setting.services.disturb('POST /v1/client/sessions/{id}/tokens', { status: 401 });
    // The refused token ends Mika's sign-in from the provider's side, and the call itself may
    // reject. Jonas then signs in under a later generation.
    await asked.auth.getSessionToken({ forceRefresh: true }).catch(() => undefined);
    await asked.auth.sendEmailCode('jonas@weber.example');
    await asked.auth.submitEmailCode(EMAILED_CODE);
    question.open();
    // The answer is yes, but it was given for Mika. The generation no longer matches, so Jonas
    // stays signed in.
    expect(await late).toMatchObject({ status: 'signed_in', account: { email: 'jonas@weber.example' } });
  });

  test('ends the session also when the credential can not be removed here', async () => {
    const { auth } = await setting.signedIn();
    rmSync(setting.vaultPath);
    mkdirSync(setting.vaultPath);
    // The caller hears of the failure, yet the session still ends: the credential was read before
    // the removal was tried, and the request goes out in a `finally`.
    await expect(auth.signOut()).rejects.toThrow();
    await sessionsEnded();
  });

  // Declared below its users, which works because the tests run only after the whole `describe`
  // body has been evaluated.
  const sessionsEnded = () =>
    vi.waitUntil(() => setting.services.signIn.clients.every(({ sessions }) => sessions.length === 0), {
      interval: 1,
    });
});
