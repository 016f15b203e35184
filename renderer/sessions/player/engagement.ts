/** How long somebody really looks at a session's transcript or notes. Each stretch is told of by itself. */
import { within } from '../../../main/base/values/within.ts';
import type { ProductObservation } from '../../../main/shell/analytics/page-events.ts';

export type ContentSurface = 'transcript' | 'summary';

/** Longer than this between two looks, and the computer slept or the page was held back. */
const LONGEST_STEP_MS = 2000;
const ENGAGED_MS = 5000;
const ROUNDED_TO_MS = 500;
const LONGEST_MS = 3_600_000;

/**
 * Taken from the observation's own type, so a bucket name that it doesn't know fails to compile.
 */
type Bucket = Extract<ProductObservation, { event: 'content.dwell' }>['properties']['duration_bucket'];

export function createEngagement(
  session_id: string,
  surface: ContentSurface,
  report: (observation: ProductObservation) => void,
) {
  let elapsed = 0;
  let active = false;
  let lastLook = 0;
  let impressed = false;
  let engaged = false;

  function addTime(now: number) {
    const step = now - lastLook;
    // The time since the last look counts by what that look found, not by the present one. A step
    // over the limit is dropped whole, not cut to 2000.
    if (active && step <= LONGEST_STEP_MS) elapsed += step;
    lastLook = now;
  }

  function finish() {
    if (impressed) {
      // Only the told duration is rounded: 4750 becomes 5000, while `engaged` was judged on the
      // exact 4750 and stays false.
      const rounded = Math.round(elapsed / ROUNDED_TO_MS) * ROUNDED_TO_MS;
      const ms = within(0, rounded, LONGEST_MS);
      report({
        event: 'content.dwell',
        properties: {
          session_id,
          surface,
          duration_ms: ms,
          active_duration_ms: ms,
          duration_bucket: bucketOf(ms),
          engaged,
          scrolled: false,
        },
      });
    }
    // With these reset, the next visible look begins a new stretch with its own impression.
    elapsed = 0;
    impressed = false;
    engaged = false;
  }

  return {
    look(isVisible: boolean, now: number) {
      // Must run before `active` changes, or the last step before hiding would be lost.
      addTime(now);
      if (active && !isVisible) finish();
      active = isVisible;
      if (isVisible && !impressed) {
        impressed = true;
        report({ event: 'content.impression', properties: { session_id, surface } });
        if (surface === 'transcript')
          report({ event: 'activation.transcript_viewed', properties: { session_id } });
      }
      if (elapsed >= ENGAGED_MS && !engaged) {
        engaged = true;
        report({ event: 'content.engaged', properties: { session_id, surface, via: 'dwell' } });
      }
    },
    // After a stretch that has already ended, this reports nothing, since `impressed` is false by
    // then.
    stop(now: number) {
      addTime(now);
      active = false;
      finish();
    },
  };
}

/**
 * Each limit belongs to the bucket above it. It gets the rounded time, so 2750 ms counts as 3000
 * and lands in 3_10s.
 */
function bucketOf(ms: number): Bucket {
  if (ms < 3000) return 'lt_3s';
  if (ms < 10_000) return '3_10s';
  if (ms < 30_000) return '10_30s';
  return ms < 120_000 ? '30_120s' : 'gte_120s';
}
