/**
 * How much was said in a meeting while the user was reading neither its transcript in this window nor the floating
 * panel. After two minutes of it the pages offer to tell what was missed.
 */
import { instantOf } from '../../../main/base/values/instants.ts';
import type { LiveLine, LiveMeeting } from '../../../main/live/live-meeting.ts';

export const MISSED_SPEECH_MS = 120_000;

export interface UnseenSpeech {
  /** The first and the last line of the gap. */
  fromId?: string;
  toId?: string;
  speechMs: number;
  /** The lines that were looked at once, seen or not: each counts only then. */
  counted: ReadonlySet<string>;
}

export const NOTHING_UNSEEN: UnseenSpeech = { speechMs: 0, counted: new Set() };

/** The state once the user has caught up: the same lines never make another gap. */
export function caughtUp({ counted }: UnseenSpeech): UnseenSpeech {
  return { speechMs: 0, counted };
}

export function countLines(unseen: UnseenSpeech, lines: readonly LiveLine[], areSeen: boolean): UnseenSpeech {
  const fresh = lines.filter(({ id }) => !unseen.counted.has(id));
  if (fresh.length === 0) return unseen;
  const counted = new Set([...unseen.counted, ...fresh.map(({ id }) => id)]);
  if (areSeen) return { ...unseen, counted };
  return {
    fromId: unseen.fromId ?? fresh[0]?.id,
    toId: fresh.at(-1)?.id,
    speechMs: fresh.reduce((sum, { startMs, endMs }) => sum + Math.max(0, endMs - startMs), unseen.speechMs),
    counted,
  };
}

/** What a new snapshot of the meeting leaves unseen. `isRead`: its transcript is in view, and somebody looks. */
export function unseenIn(meeting: LiveMeeting, before: UnseenSpeech, isRead: boolean): UnseenSpeech {
  const { lines, panelSeenThrough } = meeting;
  const placeOf = (lineId: string | undefined) =>
    lineId === undefined ? -1 : lines.findIndex(({ id }) => id === lineId);
  const readInPanel = placeOf(panelSeenThrough);
  const gapEnd = placeOf(before.toId);

  const afterPanel = countLines(before, lines.slice(0, readInPanel + 1), true);
  const wasReadThere = gapEnd >= 0 && gapEnd <= readInPanel;
  return countLines(wasReadThere ? caughtUp(afterPanel) : afterPanel, lines, isRead);
}

export function offersWhatDidIMiss(
  { state, liveText }: Pick<LiveMeeting, 'state' | 'liveText'>,
  { speechMs }: UnseenSpeech,
): boolean {
  return state !== 'ended' && liveText && speechMs >= MISSED_SPEECH_MS;
}

export function missedMinutes(lines: readonly LiveLine[], { fromId, toId }: UnseenSpeech): number {
  const from = lines.find(({ id }) => id === fromId);
  const to = lines.find(({ id }) => id === toId);
  const ms = from && to ? to.endMs - from.startMs : 0;
  return Math.max(2, Math.round(ms / 60_000));
}

/** How long a meeting has lasted, in milliseconds, without the pauses. */
export function meetingLength(
  {
    startedAt,
    endedAt,
    pausedMs,
    pausedAt,
  }: Pick<LiveMeeting, 'startedAt' | 'endedAt' | 'pausedMs' | 'pausedAt'>,
  now: number,
): number {
  const end = instantOf(endedAt) ?? now;
  const pause = Math.max(0, end - (instantOf(pausedAt) ?? end));
  return end - (instantOf(startedAt) ?? end) - pausedMs - pause;
}
