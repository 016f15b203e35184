/** The meeting whose notes are being taken, as the helper reports it. */
export interface ActiveMeeting {
  meetingId?: string;
  /** The earlier meeting that this one goes on with. */
  continuesMeetingId?: string;
  appName: string;
  startedAt: string;
  paused: boolean;
}
