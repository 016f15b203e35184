/**
 * The one owner of the sign-in. It restores the stored credential at launch, runs the attempts that the sign-in
 * screen drives, hands out session tokens and signs out. An attempt never fails to its caller: what went wrong
 * shows in the state.
 */
import type { Now, Schedule } from '../../base/schedule.ts';
import type { Trace } from '../../base/trace.ts';
import type { Environment } from '../build-settings.ts';
import { type AccountProfileService, createAccountProfile } from '../profile/account-profile.ts';
import type { AccountFields, AuthState, SessionOwner, SignInProvider } from './auth-state.ts';
import { createBrowserSignIn } from './browser-sign-in.ts';
import { createSignInCompletion } from './complete-sign-in.ts';
import { createEmailSignIn } from './email-sign-in.ts';
import type { FrontendApi } from './frontend-api.ts';
import { OAUTH_REDIRECT_URI } from './redirect-uri.ts';
import { createSessionTokens, type SessionTokens } from './session-tokens.ts';
import { createSignInFlow, type SignInFlow } from './sign-in-flow.ts';
import { createProviderList } from './sign-in-providers.ts';
import { createSignUp } from './sign-up.ts';
import type { TokenVault } from './token-vault.ts';

export interface AuthServiceDeps {
  target: Environment;
  vault: TokenVault;
  fapi: FrontendApi;
  /** Opens the provider's page, or fails with `BrowserUnavailableError`. */
  openBrowser: (page: string) => Promise<void>;
  returnedFromBrowser: () => void;
  /** A picture as a data address. */
  loadAvatar: (address: string) => Promise<string | undefined>;
  /** Makes sure that the back end knows the account, before anything here counts as signed in. */
  initializeAccount: (sessionToken: string, generation: number) => Promise<void>;
  /** Answers false to stay signed in. */
  beforeSignOut: () => Promise<boolean>;
  /** The last moment of a sign-in that the provider has ended. */
  beforeSessionEnds?: () => Promise<unknown>;
  trace: Trace;
  now: Now;
  schedule: Schedule;
  /** Where the provider sends the browser back to. */
  redirectUri?: string;
}

export interface AuthService
  extends Pick<SignInFlow, 'getState' | 'onChange'>,
    SessionTokens,
    Pick<AccountProfileService, 'setName' | 'setPhoto'> {
  /** Restores the stored sign-in, without a network. Called once, when the application is ready. */
  init: () => Promise<AuthState>;
  owner: () => Promise<SessionOwner | undefined>;
  signInProviders: () => Promise<SignInProvider[]>;
  sendEmailCode: (email: string) => Promise<AuthState>;
  resendEmailCode: () => Promise<AuthState>;
  submitEmailCode: (code: string) => Promise<AuthState>;
  signInWithBrowser: (provider: SignInProvider) => Promise<AuthState>;
  /** The generation is that of the state which asked for the fields. */
  submitAccountFields: (fields: AccountFields, generation?: number) => Promise<AuthState>;
  cancelSignIn: () => Promise<void>;
  signOut: () => Promise<AuthState>;
  /** The sign-outs that are under way. An end before theirs would leave the person signed in. */
  signingOut: () => Promise<unknown> | undefined;
}

export function createAuthService(deps: AuthServiceDeps): AuthService {
  const { target, vault, fapi, beforeSignOut, trace, redirectUri = OAUTH_REDIRECT_URI } = deps;
  const environment = target.name;
  const flow = createSignInFlow({ ...deps, environment });
  const tokens = createSessionTokens({ ...deps, flow });
  const profile = createAccountProfile({ ...deps, flow });
  const complete = createSignInCompletion({ ...deps, flow, profile });
  const signUp = createSignUp({ fapi, flow, complete });
  const email = createEmailSignIn({ environment, fapi, flow, signUp, complete });
  const attemptBrowserSignIn = createBrowserSignIn({ ...deps, flow, signUp, complete, redirectUri });
  const signOuts = new Set<Promise<AuthState>>();

  async function stateAfter(work: Promise<void>): Promise<AuthState> {
    await work;
    return flow.getState();
  }

  function traced(method: string, attempt: () => Promise<void>): Promise<AuthState> {
    return trace(
      'sign_in',
      async (note) => {
        const state = await stateAfter(attempt());
        note({ outcome: state.status === 'signed_in' ? 'ok' : 'failed' });
        return state;
      },
      { method },
    );
  }

  async function signOut(): Promise<AuthState> {
    const generation = vault.current();
    if (!(await beforeSignOut())) return flow.getState();
    const stored = await vault.read();
    // It has ended meanwhile, and whoever came since stays signed in.
    if (!flow.isCurrent(generation)) return flow.getState();
    try {
      await flow.endIdentity();
    } finally {
      // Also when the credential could not be removed here: it must not sign anyone in at the next launch.
      if (stored) fapi.removeSession(stored.clientToken, stored.sessionId).catch(() => undefined);
    }
    return flow.getState();
  }

  return {
    getState: flow.getState,
    onChange: flow.onChange,
    ...tokens,
    setName: profile.setName,
    setPhoto: profile.setPhoto,

    async init() {
      const stored = await vault.read();
      const generation = vault.current();
      if (!stored) {
        flow.publish(generation, { status: 'signed_out' });
        return flow.getState();
      }
      profile.confirm(generation, stored.account);
      void profile.refreshProfile(generation);
      // A token tells the account id. Without one now, the next request to the back end brings it.
      if (!stored.userId) tokens.getSessionToken().catch(() => undefined);
      return flow.getState();
    },

    async owner() {
      const stored = await vault.read();
      return stored && { sessionId: stored.sessionId, userId: stored.userId };
    },

    signInProviders: createProviderList(fapi),
    sendEmailCode: (address) => stateAfter(email.sendEmailCode(address)),
    resendEmailCode: () => stateAfter(signUp.awaitsCode() ? signUp.resendCode() : email.resendEmailCode()),
    submitEmailCode: (code) =>
      traced('email_code', () =>
        signUp.awaitsCode() ? signUp.attemptCode(code) : email.attemptEmailCode(code),
      ),
    signInWithBrowser: (provider) => traced(provider, () => attemptBrowserSignIn(provider)),
    submitAccountFields: (fields, generation) => stateAfter(signUp.submitAccountFields(fields, generation)),

    async cancelSignIn() {
      if (flow.getState().status === 'signing_in') await flow.endIdentity();
    },

    signOut() {
      const leaving = signOut().finally(() => signOuts.delete(leaving));
      signOuts.add(leaving);
      return leaving;
    },
    signingOut: () => (signOuts.size > 0 ? Promise.allSettled(signOuts) : undefined),
  };
}
