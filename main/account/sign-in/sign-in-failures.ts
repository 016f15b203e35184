import { t } from '../../../catalogs/app-language.ts';
import type { TextKey } from '../../../catalogs/translator.ts';
import type { EnvironmentName } from '../build-settings.ts';
import { FrontendApiError } from './frontend-api.ts';
import { SignInError } from './sign-in-errors.ts';

/** The provider's error codes that a person can do something about. */
const TEXT_OF_CODE = new Map<string | undefined, TextKey>([
  ['form_code_incorrect', 'sign-in.wrong-code'],
  ['form_identifier_exists', 'sign-in.account-exists'],
  ['form_password_pwned', 'sign-in.password-rejected'],
  ['form_password_length_too_short', 'sign-in.password-rejected'],
  ['form_password_not_strong_enough', 'sign-in.password-rejected'],
  ['form_password_validation_failed', 'sign-in.password-rejected'],
  ['captcha_invalid', 'sign-in.verification-unavailable'],
  ['captcha_missing', 'sign-in.verification-unavailable'],
  ['form_identifier_not_found', 'sign-in.no-account'],
  ['form_param_format_invalid', 'sign-in.invalid-email'],
  ['verification_expired', 'sign-in.expired'],
  ['verification_failed', 'sign-in.code-used-up'],
  // The provider's own spelling.
  ['resource_missmatch', 'sign-in.providers-unset'],
]);

/** What the sign-in screen says about a failure. */
export function signInErrorMessage(failure: unknown, environment: EnvironmentName): string {
  if (failure instanceof SignInError) return failure.message;
  if (!(failure instanceof FrontendApiError)) return t('sign-in.failed');
  const key = TEXT_OF_CODE.get(failure.code);
  if (key === 'sign-in.no-account' && environment !== 'prod')
    return t('sign-in.no-account-on', { environment });
  return t(key ?? (failure.status === 429 ? 'sign-in.too-many' : 'sign-in.failed'));
}

/** What the log says about a failure. */
export function describeError(failure: unknown): string {
  if (failure instanceof FrontendApiError) return `${failure.name}: ${failure.status} ${failure.code ?? ''}`;
  return failure instanceof Error ? `${failure.name}: ${failure.message}` : String(failure);
}
