/**
 * Making an account for someone who signs in without one. The provider says after each answer what it still
 * needs, and the person goes from step to step until nothing is missing.
 */
import { t } from '../../../catalogs/app-language.ts';
import { ACCOUNT_FIELDS, type AccountField, type AccountFields } from './auth-state.ts';
import type { SignInResource, SignUpResource } from './clerk-resources.ts';
import type { CompleteSignIn } from './complete-sign-in.ts';
import type { FrontendApi, Reply } from './frontend-api.ts';
import { SignInError } from './sign-in-errors.ts';
import type { Attempt, SignInFlow } from './sign-in-flow.ts';

export interface SignUpDeps {
  fapi: FrontendApi;
  flow: SignInFlow;
  complete: CompleteSignIn;
}

export interface SignUp {
  /**
   * Rejects when something goes wrong, unlike the three other steps, which pass their failures to
   * `flow.fail`. Its caller has to handle them.
   */
  begin: (attempt: Attempt, form: Record<string, string>, clientToken?: string) => Promise<void>;
  submitAccountFields: (fields: AccountFields, generation?: number) => Promise<void>;
  /** Whether the code that the person is asked for is a sign-up's. */
  awaitsCode: () => boolean;
  resendCode: () => Promise<void>;
  attemptCode: (code: string) => Promise<void>;
}

type SignUpFlow = NonNullable<Attempt['signUpFlow']>;

/**
 * Keeps no state of its own. Token and resource live on the attempt, and the visible step lives in
 * the flow, so a new attempt starts without remains of the last.
 */
export function createSignUp({ fapi, flow, complete }: SignUpDeps): SignUp {
  // Every reply from the provider about a sign-up ends up here, and its status and missing fields
  // decide the next step.
  async function continueSignUp(
    attempt: Attempt,
    resource: SignUpResource,
    clientToken?: string,
  ): Promise<void> {
    // The reply may come after the attempt was cancelled or replaced. It is then dropped without a
    // message.
    if (!flow.isCurrent(attempt.generation)) return;
    if (!clientToken) throw new SignInError(t('sign-in.not-started'));
    // Stored before anything below can fail, so that a retry finds the latest token and resource.
    attempt.signUpFlow = { clientToken, resource };
    if (resource.status === 'complete') {
      // Shown before the sign-in is completed: if that fails, the person is left at a step without
      // fields. Submitting it gives an empty form, finds the resource complete and goes straight
      // to `complete` again.
      showFields(attempt, resource, { fields: [], busy: true });
      await complete(attempt, asSignIn(resource), clientToken);
      return;
    }
    if (resource.status !== 'missing_requirements') throw new SignInError(t('sign-in.not-completed'));
    // Fields come before the code. Someone new who lacks a name and consent is asked for those
    // first, and the address is verified once a reply lists nothing missing.
    if (resource.missing_fields.length > 0) await askForFields(attempt, resource);
    else await verifyEmail(attempt, attempt.signUpFlow);
  }

  async function askForFields(attempt: Attempt, resource: SignUpResource): Promise<void> {
    // Runs before the request for the environment, so one field that can't be collected here ends
    // the sign-up at once.
    const fields = resource.missing_fields.map(collectable);
    const { termsUrl, privacyUrl } = await fapi.getEnvironment();
    // Consent needs both addresses, as the person must be able to read what they accept. Without
    // consent among the fields, either may be absent.
    if (fields.includes('legal_accepted') && !(termsUrl && privacyUrl)) throw unsupported();
    showFields(attempt, resource, { fields, termsUrl, privacyUrl });
  }

  function showFields(
    { generation }: Attempt,
    { email_address: email }: SignUpResource,
    step: { fields: AccountField[]; termsUrl?: string; privacyUrl?: string; busy?: true },
  ): void {
    // The generation is also part of the state, so that the screen can send it back with the form
    // and an outdated form is recognised.
    flow.publish(generation, { status: 'signing_in', step: 'account_fields', generation, email, ...step });
  }

  async function verifyEmail(attempt: Attempt, signUpFlow: SignUpFlow): Promise<void> {
    const { email_address: email, unverified_fields } = signUpFlow.resource;
    // The joined text matches only when the address is the sole thing unverified. A list of
    // address and phone number joins to 'email_address,phone_number' and is refused, as is an
    // empty list.
    if (!email || unverified_fields.join() !== 'email_address') throw unsupported();
    // Marked busy until the code has been sent, so that `atCodeStep` turns down codes and resends
    // in the meantime.
    flow.publish(attempt.generation, { status: 'signing_in', step: 'email_code', email, busy: true });
    await sendCode(attempt, signUpFlow, email);
  }

  async function sendCode({ generation }: Attempt, signUpFlow: SignUpFlow, email: string): Promise<void> {
    const { clientToken, resource } = signUpFlow;
    const reply = await fapi.prepareSignUpVerification(clientToken, resource.id);
    // Changes the object that the attempt holds, so the next request uses the renewed token. A
    // reply without one leaves the old token in place.
    signUpFlow.clientToken = reply.clientToken ?? clientToken;
    // Has neither `busy` nor `error`, which frees the step again, after the first code as well as
    // after a resend.
    flow.publish(generation, { status: 'signing_in', step: 'email_code', email });
  }

  // A sign-in shows the same code step, so the state alone can't tell the two apart. Only an
  // attempt with a sign-up flow counts here.
  function awaitsCode(): boolean {
    const state = flow.getState();
    return (
      flow.attempt().signUpFlow !== undefined && state.status === 'signing_in' && state.step === 'email_code'
    );
  }

  /** One step at a time: while the provider is asked, the person can't ask again. */
  async function atCodeStep(
    work: (attempt: Attempt, signUpFlow: SignUpFlow, email: string) => Promise<void>,
  ): Promise<void> {
    const attempt = flow.attempt();
    const state = flow.getState();
    const { signUpFlow } = attempt;
    // A call at the wrong step or during another request is ignored without an error. Because the
    // check and the busy mark below happen in one turn, two quick calls can't both pass.
    if (!signUpFlow || state.status !== 'signing_in' || state.step !== 'email_code' || state.busy) return;
    flow.publish(attempt.generation, { ...state, busy: true, error: undefined });
    try {
      await work(attempt, signUpFlow, state.email);
    } catch (failure) {
      flow.fail(attempt, failure);
    }
  }

  return {
    async begin(attempt, form, clientToken) {
      // Stands before the request, since an attempt that is over should not begin an account at
      // the provider.
      flow.requireCurrent(attempt.generation);
      const created = await fapi.createSignUp(form, clientToken);
      await continueSignUp(attempt, created.response, created.clientToken ?? clientToken);
    },

    // Without a generation, the form counts for whichever attempt is current at the call.
    async submitAccountFields(fields, generation = flow.attempt().generation) {
      const attempt = flow.attempt();
      const state = flow.getState();
      if (!attempt.signUpFlow || attempt.generation !== generation) return;
      if (state.status !== 'signing_in' || state.step !== 'account_fields' || state.busy) return;
      const { clientToken, resource } = attempt.signUpFlow;
      try {
        // Checked before the step is marked busy: an incomplete form sends no request, and its
        // error reaches the person through `flow.fail`.
        const form = requiredFields(state.fields, fields);
        flow.publish(generation, { ...state, busy: true, error: undefined });
        // The account may exist already: then only the sign-in to it has failed.
        const reply: Reply<SignUpResource> =
          resource.status === 'complete'
            ? { response: resource }
            : await fapi.updateSignUp(clientToken, resource.id, form);
        // A finished sign-up is passed on without a token in the reply, so the stored one is used.
        await continueSignUp(attempt, reply.response, reply.clientToken ?? clientToken);
      } catch (failure) {
        flow.fail(attempt, failure);
      }
    },

    awaitsCode,
    resendCode: () => atCodeStep(sendCode),

    attemptCode: (code) =>
      atCodeStep(async (attempt, { clientToken, resource }) => {
        const reply = await fapi.attemptSignUpVerification(clientToken, resource.id, code);
        // The reply decides what follows: usually the account is complete, but the provider may
        // also ask for more. A rejected code never gets here, as `atCodeStep` catches the failure.
        await continueSignUp(attempt, reply.response, reply.clientToken ?? clientToken);
      }),
  };
}

function collectable(field: string): AccountField {
  // Returns the entry from the list and not the argument, which narrows a plain string to
  // `AccountField` without a cast.
  const known = ACCOUNT_FIELDS.find((each) => each === field);
  if (!known) throw unsupported();
  return known;
}

/** What was asked for and nothing else, complete. */
function requiredFields(asked: AccountField[], given: AccountFields): Record<string, string> {
  // Filled from the list of what was asked, so surplus input is left out. If only the consent was
  // asked for, a first name given with it is not sent.
  const form: Record<string, string> = {};
  for (const field of asked) {
    const value = given[field];
    // The first gap ends the check. Missing and empty values fail alike, and consent fails for
    // every text but 'true'.
    if (!value || (field === 'legal_accepted' && value !== 'true')) {
      throw new SignInError(t('sign-in.required-fields'));
    }
    form[field] = value;
  }
  return form;
}

/**
 * Returns the error so that callers write `throw` themselves, which lets the type checker see that
 * the path ends there.
 */
function unsupported(): SignInError {
  return new SignInError(t('sign-in.unsupported-requirements'));
}

/** A finished sign-up is signed in to like any other account. */
function asSignIn(resource: SignUpResource): SignInResource {
  // Carries over the session that the sign-up created and moves address and names to where a
  // sign-in resource has them. No first factors are listed, as nothing is left to prove.
  const { id, status, created_session_id, email_address, first_name, last_name } = resource;
  return {
    id,
    status,
    created_session_id,
    identifier: email_address,
    user_data: { first_name, last_name },
    supported_first_factors: [],
  };
}
