import { t } from '../translator.ts';

/** How a failure of the back end reads: for the log, not for people. */
const BACK_END_STATUS = /Quarro API \d{3}\b/;

/** What a screen says of a failure: the core writes its messages for people, with one exception. */
export function failureText(error: unknown, fallback = t('ui.went-wrong')): string {
  const message = error instanceof Error ? error.message : '';
  return message === '' || BACK_END_STATUS.test(message) ? fallback : message;
}
