import { t } from '../../../catalogs/app-language.ts';
import { oneAtATime } from '../../base/one-at-a-time.ts';
import type { Schedule } from '../../base/schedule.ts';
import type { SignInProvider } from './auth-state.ts';
import { listenForOAuthCallback, type OAuthCallback } from './browser-callback.ts';
import type { CompleteSignIn } from './complete-sign-in.ts';
import type { FrontendApi } from './frontend-api.ts';
import { BrowserUnavailableError, SignInError } from './sign-in-errors.ts';
import type { Attempt, SignInFlow } from './sign-in-flow.ts';
import type { SignUp } from './sign-up.ts';

const SIGN_IN_TIMEOUT_MS = 5 * 60_000;

export interface BrowserSignInDeps {
  fapi: FrontendApi;
  flow: SignInFlow;
  signUp: SignUp;
  complete: CompleteSignIn;
  /** Opens the provider's page, or fails with `BrowserUnavailableError`. */
  openBrowser: (page: string) => Promise<void>;
  returnedFromBrowser: () => void;
  /** Where the provider sends the browser back to. */
  redirectUri: string;
  schedule: Schedule;
}

export type BrowserSignIn = (provider: SignInProvider) => Promise<void>;

/** Signing in with Google or Apple, on the provider's page in the system's browser. */
export function createBrowserSignIn(deps: BrowserSignInDeps): BrowserSignIn {
  const { fapi, flow, signUp, complete, openBrowser, returnedFromBrowser, redirectUri, schedule } = deps;
  const inTurn = oneAtATime();

  return async function attemptBrowserSignIn(provider) {
    if (flow.getState().status === 'signed_in') return;
    const attempt = flow.startFlow();
    flow.publish(attempt.generation, { status: 'signing_in', step: 'browser' });
    try {
      await signInWith(provider, attempt);
    } catch (failure) {
      flow.fail(attempt, failure);
    } finally {
      attempt.callback?.close();
    }
  };

  async function signInWith(provider: SignInProvider, attempt: Attempt): Promise<void> {
    const { generation } = attempt;
    const callback = await listen(generation);
    attempt.callback = callback;
    flow.requireCurrent(generation);

    const created = await fapi.createSignIn({ strategy: `oauth_${provider}`, redirect_url: redirectUri });
    const page = created.response.first_factor_verification?.external_verification_redirect_url;
    if (!created.clientToken || !page) throw new SignInError(t('sign-in.not-started'));
    flow.requireCurrent(generation);
    await offer(page, generation);
    const nonce = await withTimeout(callback.nonce, SIGN_IN_TIMEOUT_MS, schedule);
    if (flow.isCurrent(generation)) returnedFromBrowser();

    const returned = await fapi.getSignIn(created.clientToken, created.response.id, nonce);
    const clientToken = returned.clientToken ?? created.clientToken;
    // The person is known to Google or Apple, but has no account here yet.
    if (returned.response.first_factor_verification?.status === 'transferable') {
      await signUp.begin(attempt, { transfer: 'true' }, clientToken);
    } else {
      await complete(attempt, returned.response, clientToken);
    }
  }

  /** An attempt may be abandoned while its listener still opens: the next one must not find the port taken. */
  function listen(generation: number): Promise<OAuthCallback> {
    return inTurn(async () => {
      flow.requireCurrent(generation);
      const callback = await listenForOAuthCallback(redirectUri);
      if (!flow.isCurrent(generation)) callback.close();
      return callback;
    });
  }

  /** Opens the browser. Where none opens, the person gets the address to open by hand, and the wait goes on. */
  async function offer(page: string, generation: number): Promise<void> {
    try {
      await openBrowser(page);
    } catch (failure) {
      if (!(failure instanceof BrowserUnavailableError)) throw failure;
      flow.publish(generation, { status: 'signing_in', step: 'browser', link: page });
    }
  }
}

function withTimeout<Result>(
  promise: Promise<Result>,
  timeoutMs: number,
  schedule: Schedule,
): Promise<Result> {
  return new Promise((resolve, reject) => {
    const timer = schedule(() => reject(new SignInError(t('sign-in.timed-out'))), timeoutMs);
    promise.then(resolve, reject).finally(timer.cancel);
  });
}
