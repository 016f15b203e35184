import type { DeviceChoice, MeetingInput } from './meeting-devices.ts';

/** Whether the words come during the meeting, or only after it. */
export const MEETING_TRANSCRIBE = ['live', 'after'] as const;
export type MeetingTranscribe = (typeof MEETING_TRANSCRIBE)[number];

/** How meeting notes are set up on this computer. */
export interface MeetingNotesState {
  /** Milliseconds. */
  pausedUntil?: number;
  transcribe: MeetingTranscribe;
  /** Grows each time the microphone is to be explained; absent when there is nothing to explain. */
  explain?: number;
  devices: DeviceChoice;
  inputs: MeetingInput[];
  /** The account's language, where live text doesn't follow it. */
  liveTextUnavailable?: string;
  /** The sound of a single application can't be recorded here. */
  appAudioUnavailable?: true;
}
