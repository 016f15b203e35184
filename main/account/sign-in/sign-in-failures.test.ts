import { expect, test } from 'vitest';
import { FrontendApiError } from './frontend-api.ts';
import { SignInError } from './sign-in-errors.ts';
import { signInErrorMessage } from './sign-in-failures.ts';

test.each([
  [new SignInError('Port 8765 is busy.'), 'Port 8765 is busy.'],
  [new FrontendApiError(429), 'Too many attempts. Wait a minute, then try again.'],
  [new FrontendApiError(429, 'verification_expired'), 'That code expired. Send a new one.'],
  [new FrontendApiError(500, 'internal'), 'Sign-in failed. Check your connection and try again.'],
  [new TypeError('fetch failed'), 'Sign-in failed. Check your connection and try again.'],
])('%s reads as "%s"', (failure, text) => {
  expect(signInErrorMessage(failure, 'prod')).toBe(text);
});

test('an unknown address names the environment, unless it is the one that everybody uses', () => {
  const unknown = new FrontendApiError(422, 'form_identifier_not_found');
  expect(signInErrorMessage(unknown, 'prod')).toBe("We couldn't find a Noriva account for this email.");
  expect(signInErrorMessage(unknown, 'staging')).toBe(
    "We couldn't find a Noriva account for this email on staging.",
  );
});
