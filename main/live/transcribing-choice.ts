/**
 * Whether a meeting's words come live or after it. The preference decides when the meeting is first seen, so that a
 * change in Settings holds from the next one on; the panel's switches change it for the one under way.
 */
import type { ActiveMeeting } from '../meetings/active-meeting.ts';
import type { MeetingTranscribe } from '../meetings/meeting-notes-state.ts';
import type { LiveMeetings } from './meeting/live-meetings.ts';

export interface TranscribingDeps {
  active: () => ActiveMeeting | null;
  captureOn: () => boolean;
  transcribe: () => MeetingTranscribe | null | undefined;
  setTranscribe: (mode: MeetingTranscribe) => void;
  /** Tells the helper whether to stream the meeting's audio. */
  setLive: (streams: boolean) => void;
  liveMeetings: Pick<LiveMeetings, 'sync' | 'useAfter' | 'useLive'>;
}

export interface TranscribingChoice {
  syncLive: () => void;
  useAfterTheMeeting: (meetingId: string, always: boolean) => void;
  useLiveText: (meetingId: string) => void;
}

export function createTranscribingChoice(deps: TranscribingDeps): TranscribingChoice {
  const { liveMeetings } = deps;
  let transcribing: { meetingId: string; live: boolean } | undefined;

  function syncLive(): void {
    const active = deps.active();
    const meetingId = active?.meetingId;
    const prefersLive = deps.transcribe() !== 'after';
    if (meetingId && transcribing?.meetingId !== meetingId) transcribing = { meetingId, live: prefersLive };
    const isLive = active ? Boolean(meetingId && transcribing?.live) : prefersLive;
    const isOn = deps.captureOn();
    deps.setLive(isOn && isLive);
    const mode = isLive ? 'live' : 'after';
    liveMeetings.sync(active && meetingId ? { ...active, meetingId } : null, isOn ? mode : 'off');
  }

  function choose(meetingId: string, live: boolean): void {
    if (transcribing?.meetingId === meetingId) transcribing.live = live;
  }

  return {
    syncLive,
    useAfterTheMeeting(meetingId, always) {
      choose(meetingId, false);
      liveMeetings.useAfter(meetingId, always);
      if (always) deps.setTranscribe('after');
      syncLive();
    },
    useLiveText(meetingId) {
      if (!liveMeetings.useLive(meetingId)) return;
      choose(meetingId, true);
      syncLive();
    },
  };
}
