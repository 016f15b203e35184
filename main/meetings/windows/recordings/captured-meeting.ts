import type { Now } from '../../../base/schedule.ts';
import { present } from '../../../base/values/stored-values.ts';
import type { MeetingNote } from '../../../live/panel/panel-messages.ts';
import type { ActiveMeeting } from '../../active-meeting.ts';
import type { CallApp } from '../calls/call-apps.ts';
import type { MeetingManifest } from '../folders/meeting-folders.ts';

/** The meeting that is being recorded. */
export interface CapturedMeeting {
  manifest: MeetingManifest;
  /** Its own, which goes on whatever is done to the computer's. */
  now: Now;
  /** By how much the computer's clock had been set since the start, when the panel was last told the time. */
  setBy: number;
  /** None after a start by hand without a call. */
  app?: CallApp;
  /** The path of the application that is heard alone. */
  onlyApp?: string;
  /** The input that the person chose; null is the system's default. */
  microphone: string | null;
  /** The one that really records. */
  microphoneInUse: string | null;
  /** Counts the choices of meeting audio, of which only the latest is carried out. */
  picks: number;
  /** When recording last went on; none while paused. */
  since?: number;
  /** Seconds recorded before that. */
  secondsBefore: number;
  /** The computer went to sleep: it can't be resumed. */
  suspendedAt?: number;
  /** The person has discarded it, though that job may still wait for its turn. */
  unwanted?: boolean;
  /** Its manifest may be about to say "discarded", which nothing may write over. */
  discarding?: boolean;
  /** The disk is full: whatever is recorded next would break off as well. */
  hasNoRoom?: boolean;
  microphoneProblem?: boolean;
  systemProblem?: boolean;
  note?: MeetingNote;
}

export function recordedSeconds({ secondsBefore, since, now }: CapturedMeeting): number {
  return secondsBefore + (since === undefined ? 0 : (now() - since) / 1_000);
}

export function stopClock(meeting: CapturedMeeting): void {
  meeting.secondsBefore = recordedSeconds(meeting);
  meeting.since = undefined;
}

export function statusOf({ manifest, since }: CapturedMeeting): ActiveMeeting {
  const { meetingId, appName, startedAt, continuesMeetingId } = manifest;
  return present({
    meetingId,
    appName: appName ?? 'Meeting',
    startedAt,
    continuesMeetingId,
    paused: since === undefined,
  });
}
