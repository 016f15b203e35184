/** What has failed is tried again after this, and then after longer and longer pauses. */
export const FIRST_RETRY_MS = 5_000;

/** The line may be back at any time, and a screen that says it failed has somebody before it. */
const LONGEST_RETRY_MS = 60_000;

/** For when a pause is over. A failure says nothing: while changes come, a screen may read and fail many times in one. */
export function longerPause(milliseconds: number): number {
  return Math.min(2 * milliseconds, LONGEST_RETRY_MS);
}
