import { recordOf } from '../base/values/stored-values.ts';

export interface MeetingInput {
  uid: string;
  name: string;
  transport: string;
  isDefault?: boolean;
}

/** What a meeting is recorded with: a microphone, or the system's; and all sound, or the application's only. */
export interface DeviceChoice {
  microphone: string | null;
  meetingAudio: 'all' | 'app';
}

/** What meetings are recorded with; nothing for a value that isn't a whole choice. */
export function meetingDevices(value: unknown): DeviceChoice | undefined {
  const { microphone, meetingAudio } = recordOf(value);
  if (microphone !== null && typeof microphone !== 'string') return undefined;
  return meetingAudio === 'all' || meetingAudio === 'app' ? { microphone, meetingAudio } : undefined;
}
