/** All that is known of one meeting while it is under way, and the few conclusions that are drawn from it. */
import type { Link } from '../delivery/link.ts';
import type { LiveMeeting, LivePanelUpdate } from '../live-meeting.ts';
import { createRevisions, type Revisions } from '../notes/revisions.ts';
import type { TranscriptKind } from '../session/live-view.ts';
import { createGreyLine, type GreyLine } from './grey-line.ts';
import { createMeetingTranscript, type MeetingTranscript } from './meeting-transcript.ts';
import { createActivity, type MicActivity } from './mic-activity.ts';

/** So much speech without a word back, and the person is told. */
const NO_TEXT_MS = 60_000;

export interface SeenMeeting {
  meetingId: string;
  continuesMeetingId?: string;
  appName: string;
  startedAt: string;
  paused: boolean;
}

export interface LiveMeetingState {
  readonly active: Omit<SeenMeeting, 'paused'>;
  /** Set when the meeting is admitted. Nothing is published before. */
  owner?: string;
  /** Fixed at admission. */
  transcript: TranscriptKind;
  /** As the account's setting names it; none lets the service find it. */
  language?: string;
  languageReadFailed: boolean;
  /** The name of a language that live text doesn't follow. */
  unavailable?: string;

  state: LiveMeeting['state'];
  paused: boolean;
  pausedMs: number;
  pausedAt?: number;
  ending: boolean;
  endedAt?: string;
  sessionId?: string;

  readonly lines: MeetingTranscript;
  readonly grey: GreyLine;
  readonly activity: MicActivity;
  readonly notes: Revisions;

  /** No live text for this meeting: by the back end's word, or, with `after`, by the person's. */
  refused: boolean;
  after: boolean;
  switched?: LivePanelUpdate['switched'];
  /** Live text failed for good, or until the next resume. */
  down: boolean;
  /** Some connection started. */
  ready: boolean;
  /** Some speech didn't become lines. */
  lost: boolean;
  /** Speech sent since words last came back. */
  unheardMs: number;
  noticeDismissed: boolean;

  link?: Link;
  /** Asked for their last words, and not closed yet. */
  readonly closing: Set<Link>;
  /** A session is being minted. */
  opening: boolean;
  finishWhenSent: boolean;
  /** Reconnects since the last good connection; connections in a row without a word; refused tokens. */
  failures: number;
  noProgress: number;
  authErrors: number;
}

export function newMeeting(seen: SeenMeeting, mode: 'live' | 'after', now: number): LiveMeetingState {
  const { meetingId, continuesMeetingId, appName, startedAt, paused } = seen;
  const activity = createActivity();
  return {
    active: { meetingId, continuesMeetingId, appName, startedAt },
    transcript: 'offline',
    languageReadFailed: false,
    state: 'live',
    paused,
    pausedMs: 0,
    pausedAt: paused ? now : undefined,
    ending: false,
    lines: createMeetingTranscript(meetingId, activity),
    grey: createGreyLine(),
    activity,
    notes: createRevisions(),
    refused: mode === 'after',
    after: mode === 'after',
    down: false,
    ready: false,
    lost: false,
    unheardMs: 0,
    noticeDismissed: false,
    closing: new Set(),
    opening: false,
    finishWhenSent: false,
    failures: 0,
    noProgress: 0,
    authErrors: 0,
  };
}

/** Whether no connection is wanted now. */
export function isSilent({ refused, unavailable, paused, down }: LiveMeetingState): boolean {
  return refused || unavailable !== undefined || paused || down;
}

/** A meeting that never had a connection isn't "reconnecting": it has no live text until it gets one. */
export function gaveUp({ down, refused, after, ready, failures }: LiveMeetingState): boolean {
  return down || (refused && !after) || (!ready && failures > 0);
}

export function isNoticeDue({ unheardMs, noticeDismissed }: LiveMeetingState): boolean {
  return unheardMs >= NO_TEXT_MS && !noticeDismissed;
}

export function backToLive(meeting: LiveMeetingState): void {
  if (meeting.state === 'reconnecting') meeting.state = 'live';
}
