import type { MeetingAudio } from '../helper/helper-protocol.ts';

/** A meeting that is over and was not discarded. */
export interface EndedMeeting {
  meetingId: string;
  /** Milliseconds. */
  startedAt: number;
  appName: string | null;
}

/** One whose recording is on the disk. */
export interface FinishedMeeting extends EndedMeeting {
  audio: MeetingAudio;
}
