/** What a page reports of how results reach the user, and the lease under which it may. */

/** A page asks for it once and shows it with every report: what belongs to one sign-in never counts for another. */
export interface CoreUsageLease {
  /** The number of the sign-in. */
  generation: number;
  /** Random, and new for every sign-in. */
  owner: string;
}

export type CoreUsagePlatform = 'macos' | 'windows';

interface Observed {
  eventId: string;
  /** Names the clock that gave `monotonicMs`: each page has its own. */
  clockId: string;
  occurredAtMs: number;
  monotonicMs: number;
}

export type CoreUsageObservation = Observed &
  (
    | { kind: 'input'; inputId: string; feature: 'ask'; source: 'desktop' }
    | { kind: 'link'; inputId: string; relatedInputId: string }
    | {
        kind: 'visible';
        resultKind: 'transcript' | 'summary' | 'answer';
        resultId: string;
        resultVersion: string;
        phase: 'first_content' | 'ready_result';
        platform: CoreUsagePlatform;
      }
    | { kind: 'feedback_shown'; resultId: string; resultVersion: string; platform: CoreUsagePlatform }
    | { kind: 'clock_anchor'; probeId: string; sentMonotonicMs: number; receivedMonotonicMs: number }
  );

/** Answered with the back end's time, so that it can set a page's clock against its own. */
export interface ClockProbe {
  probeId: string;
  clockId: string;
  sentMonotonicMs: number;
}

export interface ClockReceipt {
  probeId: string;
  serverAtMs: number;
}
