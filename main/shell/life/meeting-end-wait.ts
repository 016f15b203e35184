import type { Schedule } from '../../base/schedule.ts';

export const END_BEFORE_SIGN_OUT_MS = 20_000;

/** Lets a sign-out wait until the back end knows that the account's meeting is over. */
export interface MeetingEndWait {
  /** The back end has answered the meeting's end, or nobody will ask it any more. */
  settled: (meetingId: string) => void;
  /** Whether the meeting settled in time. */
  wait: (meetingId: string) => Promise<boolean>;
}

export function createMeetingEndWait(schedule: Schedule, timeoutMs = END_BEFORE_SIGN_OUT_MS): MeetingEndWait {
  const waiters = new Map<string, Set<() => void>>();

  function forget(meetingId: string, waiter: () => void): void {
    const others = waiters.get(meetingId);
    others?.delete(waiter);
    if (others?.size === 0) waiters.delete(meetingId);
  }

  return {
    settled(meetingId) {
      const released = waiters.get(meetingId) ?? [];
      waiters.delete(meetingId);
      for (const release of released) release();
    },
    wait: (meetingId) =>
      new Promise((resolve) => {
        const release = () => {
          timeout.cancel();
          resolve(true);
        };
        const timeout = schedule(() => {
          forget(meetingId, release);
          resolve(false);
        }, timeoutMs);
        waiters.set(meetingId, (waiters.get(meetingId) ?? new Set()).add(release));
      }),
  };
}
