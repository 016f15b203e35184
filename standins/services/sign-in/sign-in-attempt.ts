import type { BrowserVisit } from './browser-visit.ts';
import type { EmailedCode } from './emailed-code.ts';
import { emailAddressId, type Person } from './people.ts';

/** One attempt to sign in, by a code or through the browser. */
export interface SignInAttempt {
  id: string;
  personId?: string;
  code?: EmailedCode;
  visit?: BrowserVisit;
  /** The first step succeeded for someone who needs a second one. */
  needsSecondStep?: true;
  /** There once the attempt succeeded. */
  sessionId?: string;
}

/** An attempt as the sign-in API tells it. */
export function signInResource(attempt: SignInAttempt, person: Person | undefined) {
  return {
    object: 'sign_in',
    id: attempt.id,
    status: statusOf(attempt, person),
    identifier: person?.email ?? null,
    created_session_id: attempt.sessionId ?? null,
    user_data: person ? { first_name: person.firstName, last_name: person.lastName } : null,
    supported_first_factors: person ? firstFactors(person) : [],
    first_factor_verification: attempt.visit ? verificationOf(attempt.visit) : null,
  };
}

function statusOf(attempt: SignInAttempt, person: Person | undefined): string {
  if (attempt.sessionId) return 'complete';
  if (attempt.needsSecondStep) return 'needs_second_factor';
  return person ? 'needs_first_factor' : 'needs_identifier';
}

function firstFactors(person: Person) {
  const browser = [{ strategy: 'oauth_google' }, { strategy: 'oauth_apple' }];
  if (person.browserOnly) return browser;
  const code = {
    strategy: 'email_code',
    email_address_id: emailAddressId(person.id),
    safe_identifier: person.email,
  };
  return [code, ...browser];
}

function verificationOf({ provider, page, status }: BrowserVisit) {
  return {
    strategy: `oauth_${provider}`,
    status,
    external_verification_redirect_url: page,
    error: status === 'failed' ? { code: 'oauth_access_denied' } : null,
  };
}
