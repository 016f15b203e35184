/** Something to do, whose end nobody waits for. */
export type Step = () => unknown;

/**
 * Runs the steps of one event, each begun before the next. One that fails, at once or later, is logged under these
 * words and keeps no other from its turn. A service that isn't there has no step.
 */
export function withoutWaiting(complaint: string): (step: Step | undefined) => void {
  return async (step) => {
    try {
      await step?.();
    } catch (failure) {
      console.warn(complaint, failure);
    }
  };
}
