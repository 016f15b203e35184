/** A failure whose message was written for the person who signs in. */
export class SignInError extends Error {
  override name = 'SignInError';
}

export class AuthRequiredError extends Error {
  override name = 'AuthRequiredError';
  constructor() {
    super('Your Noriva sign-in has ended. Sign in again.');
  }
}

/** Work that began under an earlier sign-in: its result is dropped. */
export class StaleSessionError extends Error {
  override name = 'StaleSessionError';
  constructor() {
    super('This sign-in is no longer current.');
  }
}

export class BrowserUnavailableError extends Error {
  override name = 'BrowserUnavailableError';
  constructor() {
    super('Noriva could not open a web browser.');
  }
}

/** Work that belongs to one account was about to act for another that signed in meanwhile. */
export class WrongAccount extends Error {
  override name = 'WrongAccount';
}
