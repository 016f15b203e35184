import { t } from '../../catalogs/app-language.ts';
import { describeError, isNotFound, isStatus, refusalCode } from '../account/back-end/quarro-api-error.ts';
import { AuthRequiredError, StaleSessionError } from '../account/sign-in/sign-in-errors.ts';

/** A failure of the library, in words that a page shows as they are. */
export class LibraryError extends Error {
  override name = 'LibraryError';
}

/** `signedOut`: the sign-in under which the work began is over, whatever the failure itself says. */
export function toLibraryError(failure: unknown, signedOut: boolean): LibraryError {
  if (failure instanceof LibraryError) return failure;
  return new LibraryError(signedOut ? t('errors.signed-out') : wordsFor(failure));
}

function wordsFor(failure: unknown): string {
  if (failure instanceof StaleSessionError) return t('errors.signed-out');
  if (failure instanceof AuthRequiredError) return t('errors.sign-in-ended');
  if (refusalCode(failure) === 'NOT_IN_BETA') return t('errors.todos-off');
  if (isNotFound(failure)) return t('errors.gone');
  if (isStatus(failure, 400, 409, 412)) return t('errors.not-saved');
  if (isStatus(failure, 401, 403)) return t('errors.sign-in-cannot-open');
  console.error('[library] request failed:', describeError(failure));
  return t('errors.unreachable');
}
