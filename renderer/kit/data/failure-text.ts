import { t } from '../translator.ts';

/** However often it is tried again, it fails: nothing does so by itself. Its message is what the user reads. */
export class LastingFailure extends Error {}

/** How a failure of the back end reads: for the log, not for people. */
const BACK_END_STATUS = /Quarro API \d{3}\b/;

/** What a screen says of a failure: the core writes its messages for people, with one exception. */
export function failureText(error: unknown, fallback = t('ui.went-wrong')): string {
  const message = error instanceof Error ? error.message : '';
  return message === '' || BACK_END_STATUS.test(message) ? fallback : message;
}
