/** How a meeting's session is named. The name is stored, and so in one language whatever the application's is. */
import type { LiveSessionDraft } from '../../account/back-end/sessions.ts';
import type { LiveStatus } from './live-view.ts';

const MEETING_DESCRIPTION = {
  mac: 'Meeting notes from Noriva for Mac',
  windows: 'Meeting notes from Noriva for Windows',
};

export function meetingDescription(platform: string): string {
  return platform === 'win32' ? MEETING_DESCRIPTION.windows : MEETING_DESCRIPTION.mac;
}

/** What the back end knows a meeting's recording by, however often its session is asked for. */
export function recordingKey(meetingId: string): string {
  return `desktop:${meetingId}`;
}

export function meetingTitle(appName: string | undefined, startedAt: Date | number | string): string {
  return `${appName || 'Meeting'} · ${meetingTitleTime(startedAt)}`;
}

function meetingTitleTime(startedAt: Date | number | string): string {
  const time = new Date(startedAt);
  return time.toLocaleString('en-US', { month: 'short', day: 'numeric', hour: 'numeric', minute: '2-digit' });
}

export function sessionDraft(platform: string, { meetingId, app, startedAt }: LiveStatus): LiveSessionDraft {
  return {
    title: meetingTitle(app, startedAt),
    description: meetingDescription(platform),
    idempotencyKey: recordingKey(meetingId),
  };
}
