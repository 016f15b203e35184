/**
 * The meeting that is being captured: whose it is, whether it gets live text, and when it is let go. There is one at
 * a time. One that has ended stays until another begins, and its last words reach its live session even after that.
 */
import { describeError } from '../../account/back-end/quarro-api-error.ts';
import { type Now, steadyClock } from '../../base/schedule.ts';
import { createDelivery, type Delivery } from '../delivery/delivery.ts';
import type { AudioSource } from '../delivery/mixer.ts';
import type { ConnectionDeps } from '../delivery/opener.ts';
import { liveLanguage } from '../live-language.ts';
import type { LiveMeeting } from '../live-meeting.ts';
import { createNotepad, type NotepadDeps, type NotepadOperations } from '../notes/notepad.ts';
import { type LiveMeetingState, newMeeting, type SeenMeeting } from './meeting-state.ts';
import { type Audiences, createPublisher } from './publisher.ts';
import { snapshot } from './views.ts';

/** "after": the meeting is recorded, and transcribed when it is over. */
export type LiveMode = 'off' | 'live' | 'after';

export interface LiveMeetingsDeps
  extends ConnectionDeps,
    Audiences,
    Pick<NotepadDeps, 'notes' | 'notesChanged'> {
  /** The account under which the meeting was recorded, where that is known. */
  ownerOf: (meetingId: string) => string | undefined;
  elapsed: Now;
  /** The account's transcription language. */
  language: (owner: string) => Promise<string | undefined>;
}

export interface LiveMeetings extends NotepadOperations {
  /** Follows the helper's status. The mode counts only when a meeting is first seen. */
  sync: (active: SeenMeeting | null, mode: LiveMode) => void;
  pcm: (meetingId: string, source: AudioSource, t: number, data: Uint8Array) => void;
  current: () => LiveMeeting | null;
  dismissHint: (meetingId: string) => void;
  useAfter: (meetingId: string, always: boolean) => void;
  useLive: (meetingId: string) => boolean;
  /** The meeting has a session. */
  uploaded: (meetingId: string, sessionId: string) => void;
  discarded: (meetingId: string) => void;
  /** The account signed out. */
  reset: () => void;
}

interface Running {
  /** The meeting's own clock, which goes on whatever is done to the computer's. */
  now: Now;
  meeting: LiveMeetingState;
  delivery: Delivery;
}

export function createLiveMeetings(deps: LiveMeetingsDeps): LiveMeetings {
  const { log, emit } = deps;
  const account = () => deps.account().catch(() => undefined);
  /** The meetings that get no live text for as long as the process lives. */
  const declined = new Set<string>();
  let current: Running | undefined;
  /** The one before it, of which the pages still show the notes until the next one is admitted. */
  let earlier: LiveMeetingState | undefined;

  const isCurrent = (meeting: LiveMeetingState) => current?.meeting === meeting;
  const running = (meetingId: string) =>
    current?.meeting.active.meetingId === meetingId ? current : undefined;
  const snapshotOf = (meeting: LiveMeetingState) =>
    snapshot(meeting, deps.notes.get(meeting.active.meetingId));
  const publisher = createPublisher({ ...deps, isCurrent, snapshotOf });
  const { publish, hold, release } = publisher;
  const notepad = createNotepad({ ...deps, account, publish, meeting: known, isCurrent });

  function known(meetingId: string): LiveMeetingState | undefined {
    return [current?.meeting, earlier].find((meeting) => meeting?.active.meetingId === meetingId);
  }

  function sync(active: SeenMeeting | null, mode: LiveMode): void {
    const same = active && running(active.meetingId);
    if (same) {
      same.delivery.setPaused(active.paused);
      return;
    }
    if (current && !current.meeting.ending) end(current);
    if (!active || declined.has(active.meetingId)) return;
    if (mode === 'off') declined.add(active.meetingId);
    else begin(active, mode);
  }

  function begin(active: SeenMeeting, mode: 'live' | 'after'): void {
    if (mode === 'after') log('[live] live text is off for this meeting');
    const now = steadyClock(deps.now, deps.elapsed);
    const meeting = newMeeting(active, mode, now());
    const delivery: Delivery = createDelivery(meeting, {
      ...deps,
      now,
      account,
      hold,
      release,
      isCurrent: () => isCurrent(meeting),
      publish: () => publish(meeting),
      withdraw: () => withdraw({ now, meeting, delivery }),
    });
    if (current?.meeting.owner) earlier = current.meeting;
    current = { now, meeting, delivery };
    publisher.forgetPanel();
    admit(current).catch((failure) => log(`[live] the meeting was not admitted (${describeError(failure)})`));
  }

  /** Nothing while the file that says so is held by another program, which must cost no meeting its text and notes. */
  function ownerOf(meetingId: string): string | undefined {
    try {
      return deps.ownerOf(meetingId);
    } catch {
      return undefined;
    }
  }

  async function admit({ meeting, delivery }: Running): Promise<void> {
    const { meetingId } = meeting.active;
    const signedIn = await account();
    if (!isCurrent(meeting)) return;
    const owner = ownerOf(meetingId) ?? signedIn;
    if (!owner || owner !== signedIn) {
      log('[live] not for this account: no live text');
      declined.add(meetingId);
      current = undefined;
      return publisher.turnPanelOff(meetingId);
    }
    if (!meeting.refused) await readLanguage(meeting, owner);
    if (!isCurrent(meeting)) return;

    meeting.owner = owner;
    meeting.transcript = meeting.refused || meeting.down || meeting.unavailable ? 'offline' : 'live';
    notepad.carryOver(meeting);
    publish(meeting);
    notepad.tellEditors(meeting);
    delivery.begin();
  }

  async function readLanguage(meeting: LiveMeetingState, owner: string): Promise<void> {
    try {
      const setting = await deps.language(owner);
      const gate = liveLanguage(setting);
      if (gate.live) meeting.language = gate.code && setting?.trim();
      else {
        log(
          '[live] live text does not follow this account’s language; the transcript comes after the meeting',
        );
        meeting.unavailable = gate.name;
      }
    } catch {
      log('[live] transcription language could not be read; the transcript comes after the meeting');
      meeting.languageReadFailed = true;
      meeting.down = true;
    }
  }

  function end({ now, meeting, delivery }: Running): void {
    meeting.ending = true;
    meeting.state = 'ended';
    meeting.endedAt = new Date(now()).toISOString();
    delivery.end();
    publish(meeting);
  }

  function withdraw({ meeting, delivery }: Running): void {
    const { meetingId } = meeting.active;
    declined.add(meetingId);
    if (meeting.owner) deps.session.withdrawn(meetingId);
    delivery.dropConnection();
    if (!isCurrent(meeting)) return;
    current = undefined;
    emit(null);
    publisher.turnPanelOff(meetingId);
  }

  return {
    ...notepad.operations,
    sync,
    pcm: (meetingId, source, t, data) => running(meetingId)?.delivery.pcm(source, t, data),
    current: () => (current?.meeting.owner ? snapshotOf(current.meeting) : null),
    dismissHint(meetingId) {
      const meeting = running(meetingId)?.meeting;
      if (!meeting || meeting.noticeDismissed) return;
      meeting.noticeDismissed = true;
      publish(meeting);
    },
    useAfter: (meetingId, always) => running(meetingId)?.delivery.useAfter(always),
    useLive: (meetingId) => running(meetingId)?.delivery.useLive() ?? false,
    uploaded(meetingId, sessionId) {
      notepad.amend(meetingId, { sessionId });
      const meeting = known(meetingId);
      if (!meeting) return;
      meeting.sessionId = sessionId;
      publish(meeting);
    },
    discarded(meetingId) {
      const discarded = running(meetingId);
      if (discarded) {
        discarded.delivery.dropConnection();
        current = undefined;
        emit(null);
      }
      if (earlier?.active.meetingId === meetingId) earlier = undefined;
      notepad.amend(meetingId, { text: '' });
    },
    reset() {
      earlier = undefined;
      if (current) withdraw(current);
      else emit(null);
    },
  };
}
