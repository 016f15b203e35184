import { t } from '../../../catalogs/app-language.ts';
import type { EnvironmentName } from '../build-settings.ts';
import type { SignInResource } from './clerk-resources.ts';
import type { CompleteSignIn } from './complete-sign-in.ts';
import { type FrontendApi, FrontendApiError, type Reply } from './frontend-api.ts';
import { SignInError } from './sign-in-errors.ts';
import { describeError, signInErrorMessage } from './sign-in-failures.ts';
import type { Attempt, SignInFlow } from './sign-in-flow.ts';
import type { SignUp } from './sign-up.ts';

export interface EmailSignInDeps {
  environment: EnvironmentName;
  fapi: FrontendApi;
  flow: SignInFlow;
  signUp: SignUp;
  complete: CompleteSignIn;
}

export interface EmailSignIn {
  sendEmailCode: (email: string) => Promise<void>;
  resendEmailCode: () => Promise<void>;
  attemptEmailCode: (code: string) => Promise<void>;
}

type EmailFlow = NonNullable<Attempt['emailFlow']>;

/** Signing in with a code that the provider sends by email. */
export function createEmailSignIn({
  environment,
  fapi,
  flow,
  signUp,
  complete,
}: EmailSignInDeps): EmailSignIn {
  /** A late answer may find the attempt over: the code was entered meanwhile, or it has failed. */
  function showCodeStep({ generation, emailFlow }: Attempt, email: string, failure?: unknown): void {
    if (!emailFlow) return;
    const error = failure === undefined ? undefined : signInErrorMessage(failure, environment);
    flow.publish(generation, { status: 'signing_in', step: 'email_code', email, error });
  }

  /** The account of an address; nothing when none has it. */
  async function findAccount(email: string): Promise<Reply<SignInResource> | undefined> {
    try {
      return await fapi.createSignIn({ identifier: email });
    } catch (failure) {
      if (failure instanceof FrontendApiError && failure.code === 'form_identifier_not_found')
        return undefined;
      throw failure;
    }
  }

  async function prepareEmailCode(emailFlow: EmailFlow): Promise<void> {
    const { clientToken, signInId, emailAddressId } = emailFlow;
    try {
      const reply = await fapi.prepareFirstFactor(clientToken, signInId, {
        strategy: 'email_code',
        email_address_id: emailAddressId,
      });
      emailFlow.clientToken = reply.clientToken ?? clientToken;
    } catch (failure) {
      if (isRateLimited(failure)) throw failure;
      throw new SignInError(t('sign-in.send-failed'));
    }
  }

  return {
    async sendEmailCode(email) {
      if (flow.getState().status === 'signed_in') return;
      const attempt = flow.startFlow();
      try {
        const found = await findAccount(email);
        if (!found) {
          await signUp.begin(attempt, { email_address: email });
          return;
        }
        const { response: signIn, clientToken } = found;
        if (!clientToken) throw new SignInError(t('sign-in.not-started'));
        const emailAddressId = emailCodeFactor(signIn, email);
        const emailFlow = { clientToken, signInId: signIn.id, email, emailAddressId };
        await prepareEmailCode(emailFlow);
        attempt.emailFlow = emailFlow;
        showCodeStep(attempt, email);
      } catch (failure) {
        flow.fail(attempt, failure);
      }
    },

    async resendEmailCode() {
      const attempt = flow.attempt();
      const { emailFlow } = attempt;
      if (!emailFlow) return;
      try {
        await prepareEmailCode(emailFlow);
        showCodeStep(attempt, emailFlow.email);
      } catch (failure) {
        console.error('[auth] resend failed:', describeError(failure));
        showCodeStep(attempt, emailFlow.email, failure);
      }
    },

    async attemptEmailCode(code) {
      const attempt = flow.attempt();
      const { emailFlow } = attempt;
      if (!emailFlow) return;
      try {
        const { signInId } = emailFlow;
        const reply = await fapi.attemptFirstFactor(emailFlow.clientToken, signInId, {
          strategy: 'email_code',
          code,
        });
        emailFlow.clientToken = reply.clientToken ?? emailFlow.clientToken;
        await complete(attempt, reply.response, emailFlow.clientToken);
      } catch (failure) {
        // The code was taken from another window meanwhile, and that sign-in stands.
        if (!attempt.emailFlow) return;
        if (isRefusedCode(failure)) showCodeStep(attempt, emailFlow.email, failure);
        else flow.fail(attempt, failure);
      }
    },
  };
}

/** Which of the account's addresses gets the code: the one typed, or the only one there is. */
function emailCodeFactor({ supported_first_factors }: SignInResource, email: string): string {
  const factors = supported_first_factors.filter(
    (factor) => factor.strategy === 'email_code' && factor.email_address_id,
  );
  const typed = factors.find(({ safe_identifier }) => safe_identifier?.toLowerCase() === email.toLowerCase());
  const factor = typed ?? (factors.length === 1 ? factors[0] : undefined);
  if (!factor?.email_address_id) throw new SignInError(t('sign-in.no-email-code'));
  return factor.email_address_id;
}

/** The person may type another code, or wait and try again. */
function isRefusedCode(failure: unknown): boolean {
  if (isRateLimited(failure)) return true;
  return (
    failure instanceof FrontendApiError &&
    ['form_code_incorrect', 'verification_failed'].includes(failure.code ?? '')
  );
}

function isRateLimited(failure: unknown): boolean {
  return failure instanceof FrontendApiError && failure.status === 429;
}
