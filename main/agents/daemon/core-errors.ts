/** A command of the daemon failed. Its message is shown to the user. */
export class CoreError extends Error {
  override name = 'CoreError';
}

/** No daemon answers requests, or the daemon ended before it answered. */
export class CoreUnavailableError extends Error {
  override name = 'CoreUnavailableError';
}
