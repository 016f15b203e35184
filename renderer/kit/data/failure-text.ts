import { t } from '../translator.ts';

/** However often it is tried again, it fails: nothing does so by itself. Its message is what the user reads. */
export class LastingFailure extends Error {}

/** How a failure of the back end reads, an answer that never came, and a refusal of the bridge: not for people. */
const FOR_DEVELOPERS =
  /Quarro API \d{3}\b|^fetch failed$|^terminated$|^The request took too long\.$|^Invalid [\w -]+\.$/;

/** What a screen says of a failure: the core writes its other messages for people. */
export function failureText(error: unknown, fallback = t('ui.went-wrong')): string {
  const message = error instanceof Error ? error.message : '';
  return message === '' || FOR_DEVELOPERS.test(message) ? fallback : message;
}
