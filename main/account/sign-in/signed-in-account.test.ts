import { expect, test, vi } from 'vitest';
import { sessionToken } from '../../../standins/services/sign-in/session-token.ts';
import { createQuarroApi } from '../back-end/back-end-client.ts';
import type { AuthState } from './auth-state.ts';
import { WrongAccount } from './sign-in-errors.ts';
import { ownerToken, settledAccount, signedInAccount } from './signed-in-account.ts';

/** A sign-in whose credential learns its account with the first session token. */
function signIn({ offline = false, signedIn = true } = {}) {
  const account = { id: 'mika', known: undefined as string | undefined };
  return {
    account,
    getState: (): AuthState => ({ status: signedIn ? 'signed_in' : 'signed_out', environment: 'dev' }),
    owner: async () => ({ sessionId: 'session', userId: account.known }),
    async getSessionToken() {
      if (offline) throw new TypeError('fetch failed');
      account.known = account.id;
      return sessionToken(account.id, 'session', Date.now());
    },
  };
}

test('the account is asked for only where the credential does not tell it', async () => {
  const auth = signIn();
  expect(await signedInAccount(auth)()).toBeUndefined();
  expect(await settledAccount(auth)()).toBe('mika');
  expect(await signedInAccount(auth)()).toBe('mika');
  expect(await settledAccount(signIn({ offline: true }))()).toBeUndefined();
  expect(await settledAccount(signIn({ signedIn: false }))()).toBeUndefined();
});

test('work of one account reaches the back end for nobody else', async () => {
  const auth = signIn();
  const fetch = vi.fn(async () => Response.json({ flags: {} }));
  const api = createQuarroApi({
    apiUrl: 'https://api.noriva.example',
    getSessionToken: ownerToken('mika', auth),
    generation: () => 1,
    fetch,
  });
  await api.getExperiments();
  auth.account.id = 'jonas';
  await expect(api.getExperiments()).rejects.toThrow(WrongAccount);
  expect(fetch).toHaveBeenCalledTimes(1);
});
