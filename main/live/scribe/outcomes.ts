/** How a connection can end, and what its owner should do about it. */

/** "retry_now": another at once; "retry": after a while; "idle": when audio next comes; "down": none. */
export type CloseOutcome = 'ended' | 'retry_now' | 'retry' | 'idle' | 'down';

export const ERROR_TYPES = [
  'session_time_limit_exceeded',
  'commit_throttled',
  'auth_error',
  'insufficient_audio_activity',
  'quota_exceeded',
  'unaccepted_terms',
  'invalid_request',
  'chunk_size_exceeded',
  'input_error',
  'rate_limited',
  'resource_exhausted',
  'transcriber_error',
  'queue_overflow',
  'error',
] as const;
export type ScribeError = (typeof ERROR_TYPES)[number];

export interface ScribeClose {
  outcome: CloseOutcome;
  reason: string;
  error?: ScribeError;
}

export function outcomeOf(error: ScribeError): CloseOutcome {
  switch (error) {
    case 'session_time_limit_exceeded':
    case 'commit_throttled':
    case 'auth_error':
      return 'retry_now';
    case 'insufficient_audio_activity':
      return 'idle';
    case 'quota_exceeded':
    case 'unaccepted_terms':
    case 'invalid_request':
    case 'chunk_size_exceeded':
    case 'input_error':
      return 'down';
    default:
      return 'retry';
  }
}

const REPORTABLE = new Set([
  'quota_exceeded',
  'unaccepted_terms',
  'invalid_request',
  'chunk_size_exceeded',
  'config_mismatch',
  'queue_overflow',
  'commit_throttled',
]);

/** Whether a failure is of the product's own making, and so worth a report. */
export function reportable(failure: string): boolean {
  return REPORTABLE.has(failure);
}
