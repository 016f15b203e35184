import { t } from '../../../catalogs/app-language.ts';
import type { AccountProfileService } from '../profile/account-profile.ts';
import { accountOf } from '../profile/provider-profile.ts';
import type { SignInResource } from './clerk-resources.ts';
import type { FrontendApi } from './frontend-api.ts';
import { jwtAccountId } from './session-jwt.ts';
import { SignInError } from './sign-in-errors.ts';
import type { Attempt, SignInFlow } from './sign-in-flow.ts';
import type { TokenVault } from './token-vault.ts';

export interface CompletionDeps {
  vault: TokenVault;
  fapi: FrontendApi;
  flow: SignInFlow;
  profile: AccountProfileService;
  /** Makes sure that the back end knows the account, before anything here counts as signed in. */
  initializeAccount: (sessionToken: string, generation: number) => Promise<void>;
}

export type CompleteSignIn = (attempt: Attempt, signIn: SignInResource, clientToken: string) => Promise<void>;

/** The last step of every way to sign in: from what the provider accepted to a stored credential. */
export function createSignInCompletion(deps: CompletionDeps): CompleteSignIn {
  const { vault, fapi, flow, profile, initializeAccount } = deps;

  return async function complete(attempt, signIn, clientToken) {
    const { generation } = attempt;
    const sessionId = acceptedSession(signIn);
    flow.requireCurrent(generation);
    const minted = await fapi.createSessionToken(clientToken, sessionId);
    flow.requireCurrent(generation);
    const latestToken = minted.clientToken ?? clientToken;
    // A sign-up whose completion fails from here on is completed again with this token.
    if (attempt.signUpFlow) attempt.signUpFlow.clientToken = latestToken;
    await initializeAccount(minted.response, generation);

    const account = accountOf(signIn);
    const userId = jwtAccountId(minted.response);
    await vault.view(generation).write({ clientToken: latestToken, sessionId, userId, account });
    attempt.emailFlow = undefined;
    attempt.signUpFlow = undefined;
    profile.confirm(generation, account);
    void profile.refreshProfile(generation);
  };
}

function acceptedSession({ status, created_session_id, first_factor_verification }: SignInResource): string {
  if (status === 'needs_second_factor' || status === 'needs_client_trust') {
    throw new SignInError(t('sign-in.two-step'));
  }
  if (status === 'complete' && created_session_id) return created_session_id;
  const refusedInBrowser = first_factor_verification?.error?.code;
  throw new SignInError(t(refusedInBrowser ? 'sign-in.browser-not-finished' : 'sign-in.not-completed'));
}
