import type { CaptureProblem } from './capture-messages.ts';

/** A start that could not capture one side, for a reason that the person can do something about. */
export class CaptureStartError extends Error {
  override name = 'CaptureStartError';
  readonly problem: CaptureProblem;

  constructor(problem: CaptureProblem, message: string) {
    super(message);
    this.problem = problem;
  }
}
