import { present } from '../../base/values/stored-values.ts';
import type { LiveTextState } from '../live-meeting.ts';

/** Whether the transcript is made while the meeting runs, or only from its recording. */
export type TranscriptKind = 'live' | 'offline';

/** The start and the end of a stretch in which the person spoke into the microphone. */
export type MicSpanPair = [startMs: number, endMs: number];

export interface SessionLine {
  readonly id: string;
  readonly who: string;
  readonly text: string;
  readonly startMs: number;
  readonly endMs: number;
  /** The number of the voice, also where `who` says "You". */
  readonly speaker?: number;
}

/** What decides whether the live lines hold the whole meeting. */
export interface LiveDelivery {
  /** Some connection started. */
  ready: boolean;
  /** Some speech didn't become lines. */
  lost: boolean;
  refused: boolean;
  down: boolean;
}

/** A meeting as its live session is told of it, anew at every change. */
export interface LiveSessionView {
  meetingId: string;
  owner: string;
  appName?: string;
  startedAt: string;
  transcript: TranscriptKind;
  /** Never changed in place: the same list means the same lines, which spares a walk at every partial. */
  lines: readonly SessionLine[];
  paused: boolean;
  pausedAt?: string;
  liveText: LiveTextState;
  language?: string;
  endedAt?: string;
  micSpans?: MicSpanPair[];
  /** The meeting is over, and no more words will come. */
  settled: boolean;
  delivery: LiveDelivery;
}

/** What every write says of the meeting. */
export interface LiveStatus {
  meetingId: string;
  app?: string;
  startedAt: string;
  transcript: TranscriptKind;
  paused: boolean;
  pausedAt?: string;
  liveText: LiveTextState;
  language?: string;
}

export function statusOf(view: LiveSessionView): LiveStatus {
  const { meetingId, appName, startedAt, transcript, paused, pausedAt, liveText, language } = view;
  const app = appName || undefined;
  return present({ meetingId, app, startedAt, transcript, paused, pausedAt, liveText, language });
}

export function liveDelivered({ ready, lost, refused, down }: LiveDelivery): boolean {
  return ready && !lost && !refused && !down;
}
