/**
 * Carries one meeting's audio to the realtime speech service, through broken connections, pauses and the person's
 * own switches. Whatever speech doesn't become a line on the way marks the meeting as lost, so that its recording is
 * transcribed afterwards: live text may be incomplete, but never unknowingly.
 */
import { NOT_HEARING } from '../meeting/grey-line.ts';
import { backToLive, type LiveMeetingState } from '../meeting/meeting-state.ts';
import { type AudioIn, createAudioIn } from './audio-in.ts';
import { applyEvent } from './connection-events.ts';
import { isHeard, type MixedFrame } from './mixer.ts';
import { type ConnectionDeps, createOpener, type MeetingKeeper, type Opener } from './opener.ts';
import { createSender } from './sender.ts';

export interface Delivery {
  pcm: AudioIn['pcm'];
  /** The meeting was admitted. Its audio so far has waited. */
  begin: () => void;
  setPaused: (paused: boolean) => void;
  /** The meeting has ended. Its last words still arrive. */
  end: () => void;
  /** Closes every connection without another word. */
  dropConnection: () => void;
  useAfter: (always: boolean) => void;
  /** Answers whether live text is on again. */
  useLive: () => boolean;
}

export function createDelivery(meeting: LiveMeetingState, deps: ConnectionDeps & MeetingKeeper): Delivery {
  const { log, report, now, publish } = deps;
  const sender = createSender(meeting, deps.schedule, publish);
  const { queue } = sender;
  const opener: Opener = createOpener(meeting, queue, {
    ...deps,
    onEvent(link, event) {
      if (applyEvent({ meeting, sender, opener, log, report }, link, event)) publish();
    },
  });
  const audio = createAudioIn(meeting, { now, log, onFrame });

  function onFrame(frame: MixedFrame): void {
    if (meeting.down) meeting.lost ||= isHeard(frame);
    else if (!meeting.refused) {
      sender.send(frame);
      opener.audioCame();
    }
  }

  /** No more audio comes for now: what there is goes out, if there is a connection to take it. */
  function windUp(): void {
    opener.cancelReconnect();
    audio.flush();
    if (!meeting.link) queue.lose();
  }

  function pause(): void {
    log('[live] paused: the connection closes until Resume');
    meeting.pausedAt = now();
    meeting.unheardMs = 0;
    windUp();
    meeting.grey.hear(NOT_HEARING);
    backToLive(meeting);
    sender.finish();
  }

  function resume(): void {
    log('[live] resumed');
    meeting.pausedMs += now() - (meeting.pausedAt ?? now());
    meeting.pausedAt = undefined;
    audio.resume();
    meeting.failures = 0;
    meeting.authErrors = 0;
    meeting.noProgress = 0;
    meeting.down = meeting.languageReadFailed;
    meeting.finishWhenSent = false;
    opener.open();
  }

  function dropConnection(): void {
    opener.cancelReconnect();
    for (const link of [meeting.link, ...meeting.closing]) {
      link?.pacer?.cancel();
      link?.connection.close();
    }
    meeting.link = undefined;
    meeting.closing.clear();
    meeting.finishWhenSent = false;
    queue.clear();
  }

  return {
    pcm: audio.pcm,
    begin() {
      if (meeting.down || meeting.unavailable) queue.clear();
      opener.open();
    },
    setPaused(paused) {
      if (paused === meeting.paused || meeting.ending) return;
      meeting.paused = paused;
      if (paused) pause();
      else resume();
      publish();
    },
    end() {
      windUp();
      sender.finish();
    },
    dropConnection,
    useAfter(always) {
      if (meeting.ending) return;
      if (meeting.switched) {
        if (!always || meeting.switched === 'always') return;
      } else {
        if (meeting.refused || meeting.unavailable || meeting.down) return;
        log('[live] switched to after the meeting from the panel: the connection closes');
        meeting.refused = true;
        meeting.after = true;
        dropConnection();
        meeting.grey.clear();
        backToLive(meeting);
      }
      meeting.switched = always ? 'always' : 'meeting';
      publish();
    },
    useLive() {
      if (meeting.ending || meeting.switched !== 'meeting') return false;
      log('[live] back to live text from the panel: a connection opens again');
      meeting.switched = undefined;
      meeting.refused = false;
      meeting.after = false;
      // What was said meanwhile is in no line.
      meeting.lost = true;
      meeting.failures = 0;
      meeting.unheardMs = 0;
      publish();
      opener.open();
      return true;
    },
  };
}
