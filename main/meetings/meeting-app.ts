/** What happens when a call begins in an application. */
export const MEETING_APP_SETTINGS = ['always', 'ask', 'never'] as const;
export type MeetingAppSetting = (typeof MEETING_APP_SETTINGS)[number];

export function isMeetingAppSetting(value: unknown): value is MeetingAppSetting {
  return MEETING_APP_SETTINGS.some((setting) => setting === value);
}

export interface MeetingAppRow {
  bundleId: string;
  name: string;
  /** Unknown until it was seen running. */
  path: string | null;
  kind: 'native' | 'browser';
  group: 'meeting' | 'other' | 'dictation';
  setting: MeetingAppSetting;
}
