import { t } from '../../../catalogs/app-language.ts';

/** A failure whose message was written for the person who signs in. */
export class SignInError extends Error {
  override name = 'SignInError';
}

export class AuthRequiredError extends Error {
  override name = 'AuthRequiredError';
  constructor() {
    super(t('sign-in.ended'));
  }
}

/** Work that began under an earlier sign-in: its result is dropped. */
export class StaleSessionError extends Error {
  override name = 'StaleSessionError';
  constructor() {
    super(t('sign-in.not-current'));
  }
}

export class BrowserUnavailableError extends Error {
  override name = 'BrowserUnavailableError';
  constructor() {
    super(t('sign-in.no-browser'));
  }
}

/** Work that belongs to one account was about to act for another that signed in meanwhile. */
export class WrongAccount extends Error {
  override name = 'WrongAccount';
}
