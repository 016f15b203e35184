import type { EnvironmentName } from '../build-settings.ts';

/** What the windows show of the account. A picture is a data address, so that no page loads anything. */
export interface AccountProfile {
  name?: string;
  firstName?: string;
  lastName?: string;
  email?: string;
  avatar?: string;
}

export const ACCOUNT_FIELDS = ['password', 'first_name', 'last_name', 'username', 'legal_accepted'] as const;
/** What a sign-up may still need before the account exists. */
export type AccountField = (typeof ACCOUNT_FIELDS)[number];
export type AccountFields = Partial<Record<AccountField, string>>;

export const SIGN_IN_PROVIDERS = ['google', 'apple'] as const;
export type SignInProvider = (typeof SIGN_IN_PROVIDERS)[number];

interface SignedOut {
  status: 'signed_out';
  /** Why the last attempt, or the last sign-in, ended. */
  error?: string;
}

interface AwaitingCode {
  status: 'signing_in';
  step: 'email_code';
  email: string;
  error?: string;
  busy?: true;
}

interface InBrowser {
  status: 'signing_in';
  step: 'browser';
  /** The page to open by hand, where no browser could be opened. */
  link?: string;
}

interface CompletingAccount {
  status: 'signing_in';
  step: 'account_fields';
  generation: number;
  email?: string;
  /** The fields still needed, in the provider's order. None while the finished account is being opened. */
  fields: AccountField[];
  termsUrl?: string;
  privacyUrl?: string;
  error?: string;
  busy?: true;
}

interface SignedIn {
  status: 'signed_in';
  account?: AccountProfile;
}

export type SignInStage = SignedOut | AwaitingCode | InBrowser | CompletingAccount | SignedIn;

/** The sign-in as every window sees it. */
export type AuthState = SignInStage & { environment: EnvironmentName };

/** Who is signed in as the stored credential says, known without a network. */
export interface SessionOwner {
  sessionId: string;
  userId?: string;
}
