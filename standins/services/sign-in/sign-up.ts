import { Refusal } from '../server/router.ts';
import type { EmailedCode } from './emailed-code.ts';
import type { Identity } from './people.ts';

/** An account that is being made, field by field. */
export interface SignUp {
  id: string;
  identity: Identity;
  emailVerified: boolean;
  /** What must be told before the account exists, in the order in which it is asked for. */
  asked: string[];
  /** The names of the fields told so far. */
  told: string[];
  code?: EmailedCode;
  /** There once the account exists. */
  sessionId?: string;
}

const SHORTEST_PASSWORD = 8;

/** Takes one field. Nobody ever signs in with the password, so that it is checked and not kept. */
export function tell(signUp: SignUp, field: string, value: string): void {
  if (field === 'password' && value.length < SHORTEST_PASSWORD) {
    throw new Refusal(422, 'form_password_length_too_short');
  }
  if (field === 'first_name') signUp.identity.firstName = value;
  if (field === 'last_name') signUp.identity.lastName = value;
  signUp.told.push(field);
}

export function isReady(signUp: SignUp): boolean {
  return signUp.emailVerified && missingFields(signUp).length === 0;
}

function missingFields({ asked, told }: SignUp): string[] {
  return asked.filter((field) => !told.includes(field));
}

/** A sign-up as the sign-in API tells it. */
export function signUpResource(signUp: SignUp) {
  return {
    object: 'sign_up',
    id: signUp.id,
    status: signUp.sessionId ? 'complete' : 'missing_requirements',
    created_session_id: signUp.sessionId ?? null,
    email_address: signUp.identity.email,
    first_name: signUp.identity.firstName || null,
    last_name: signUp.identity.lastName || null,
    missing_fields: missingFields(signUp),
    unverified_fields: signUp.emailVerified ? [] : ['email_address'],
  };
}
