import { Refusal } from '../server/router.ts';

/** The one code that every sign-in accepts: no mail is ever sent. */
export const EMAILED_CODE = '424242';
const TRIES = 3;

export interface EmailedCode {
  triesLeft: number;
}

export const emailCode = (): EmailedCode => ({ triesLeft: TRIES });

/** Takes a code once. Wrong ones use it up, so that a new one must be sent. */
export function useCode(code: EmailedCode | undefined, typed: string | null): void {
  if (!code || code.triesLeft === 0) throw new Refusal(422, 'verification_failed');
  if (typed !== EMAILED_CODE) {
    code.triesLeft -= 1;
    throw new Refusal(422, 'form_code_incorrect');
  }
  code.triesLeft = 0;
}
