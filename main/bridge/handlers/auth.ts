/*
 * Passes the steps of signing in and out to the auth service. Codes, addresses, providers and
 * account fields are checked first, while requests without arguments go straight through. The
 * service holds the state of the sign-in; nothing is remembered here between calls.
 */
import { ACCOUNT_FIELDS, type AccountFields, SIGN_IN_PROVIDERS } from '../../account/sign-in/auth-state.ts';
import { boundedString, emailAddress, fail, matching, oneOf, record, wholeNumber } from '../checks/values.ts';
import { type Handlers, handle, type ServiceOf } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Auth = typeof IpcInvoke.auth;

export interface AuthDeps {
  auth: ServiceOf<Auth>;
}

/**
 * Six digits and nothing around them: '012345' passes and '12 345' does not. The code stays text,
 * so leading zeros survive.
 */
const EMAIL_CODE = /^\d{6}$/;
const LONGEST_FIELD = 1024;

export function authHandlers({ auth }: AuthDeps): Handlers<Auth> {
  return {
    getState: handle(() => auth.getState()),
    sendEmailCode: handle((email) => auth.sendEmailCode(emailAddress(email))),
    submitAccountFields: handle((fields, generation) =>
      auth.submitAccountFields(accountFields(fields), signInGeneration(generation)),
    ),
    submitEmailCode: handle((code) => auth.submitEmailCode(matching(code, EMAIL_CODE, 'code'))),
    resendEmailCode: handle(() => auth.resendEmailCode()),
    signInProviders: handle(() => auth.signInProviders()),
    signInWithBrowser: handle((provider) =>
      auth.signInWithBrowser(oneOf(provider, SIGN_IN_PROVIDERS, 'provider')),
    ),
    cancelSignIn: handle(() => auth.cancelSignIn()),
    signOut: handle(() => auth.signOut()),
  };
}

/** All names are looked at before any value, so that an unknown one is refused whatever it holds. */
function accountFields(value: unknown): AccountFields {
  const given = Object.entries(record(value, 'account fields'));
  // The const assertion keeps each entry a pair with its checked name, rather than an array of
  // mixed values.
  const named = given.map(([name, text]) => [oneOf(name, ACCOUNT_FIELDS, 'account field'), text] as const);
  // Fields that were not given stay absent, and none is demanded here.
  return Object.fromEntries(
    named.map(([name, text]) => [name, boundedString(text, LONGEST_FIELD, 'account field')]),
  );
}

/**
 * The type is tested first, so that text such as '3' is refused and not converted; numbers then
 * have to pass wholeNumber with 0 as the lowest value.
 */
function signInGeneration(value: unknown): number {
  return typeof value === 'number' ? wholeNumber(value, 0, 'sign-in') : fail('sign-in generation');
}
