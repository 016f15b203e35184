import { describeError } from '../account/back-end/quarro-api-error.ts';

/** The failure of an agent operation. Its message is what the page shows. */
export class AgentsError extends Error {
  override name = 'AgentsError';
  /** The same request would be refused again, so nothing repeats it by itself. */
  readonly refused: boolean;

  constructor(message: string, { refused = false, ...options }: ErrorOptions & { refused?: boolean } = {}) {
    super(message, options);
    this.refused = refused;
  }
}

/** `what` ends the sentence "could not …". */
export function logFailure(what: string, failure: unknown): void {
  console.error(`[agents] could not ${what}:`, describeError(failure));
}

/** Logs why something failed, and gives the error that tells the page in these words. */
export function failedTo(what: string, cause: unknown, message: string): AgentsError {
  logFailure(what, cause);
  return new AgentsError(message, { cause });
}
