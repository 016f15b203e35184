import type { LiveMeeting } from '../../../main/live/live-meeting.ts';
import { language } from '../translator.ts';

const START = new Intl.DateTimeFormat(language, {
  month: 'short',
  day: 'numeric',
  hour: 'numeric',
  minute: '2-digit',
});

export function liveTitle({ appName, startedAt }: Pick<LiveMeeting, 'appName' | 'startedAt'>): string {
  return `${appName} · ${START.format(new Date(startedAt))}`;
}
