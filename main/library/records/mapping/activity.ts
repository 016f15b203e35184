/** What the activity screen counts: the user's own recordings, and what they said or typed in chats. */
import { instantOf } from '../../../base/values/instants.ts';
import { numberOf, recordOf, type StoredRecord, textOf } from '../../../base/values/stored-values.ts';
import { isUserAuthor, type SessionEvent } from '../../../conversation/events/session-event.ts';
import { isMeasuredSilence, type SessionRecord } from '../../../conversation/events/session-record.ts';
import { EPOCH_MS_FLOOR, isTranscribed } from '../../transcript/event-facts.ts';
import type { ActivityCapture } from '../activity-capture.ts';

export interface VoiceTurn {
  startMs: number;
  durationMs: number;
}

export interface ChatActivity {
  /** The spoken turns that carry their own start time. */
  turns: VoiceTurn[];
  /**
   * One entry for each typed message, repeats included, taken from the event's own timestamp.
   */
  typedTimes: number[];
  /** Some message of the user was spoken. */
  voiceEvidence: boolean;
}

export interface ActivitySources {
  userId: string;
  recordings: readonly SessionRecord[];
  chats: readonly { session: SessionRecord; activity: ChatActivity }[];
  /** Recordings count even after their audio was removed. */
  includeRemoved: boolean;
}

interface Recording {
  id: string;
  audioProfiles: Map<string, Audio>;
  removedAudio: Map<string, Audio>;
  userProfiles: StoredRecord;
}

interface Audio {
  startMs: number;
  profile: StoredRecord;
}

/**
 * Events without an author or a readable timestamp are dropped first, so nothing below counts
 * them. The rest enter `dated` whoever wrote them, because the push comes before the author check;
 * typed times and voice evidence come from the user's own events alone.
 */
export function chatActivityOf(events: readonly SessionEvent[]): ChatActivity {
  const dated: SessionEvent[] = [];
  const typedTimes: number[] = [];
  let voiceEvidence = false;
  for (const event of events) {
    const time = instantOf(event.timestamp);
    if (!event.author || time === undefined) continue;
    dated.push(event);
    if (!isUserAuthor(event.author)) continue;
    // An audioId is enough to make a message spoken, even when it is not transcribed. Each message
    // lands on one side, so speech is not counted again as typing.
    if (isTranscribed(event) || textOf(event.customMetadata?.audioId) !== undefined) voiceEvidence = true;
    else typedTimes.push(time);
  }
  return { turns: voiceTurnsFromEvents(dated), typedTimes, voiceEvidence };
}

function voiceTurnsFromEvents(events: readonly SessionEvent[]): VoiceTurn[] {
  // Events that share an audioOffset become one turn, and the last duration wins: 4000 ms and then
  // 6000 ms at the same start give a single turn of 6000 ms.
  const byStart = new Map<number, VoiceTurn>();
  for (const { customMetadata } of events.filter(isTranscribed)) {
    // A start below EPOCH_MS_FLOOR is not taken as a point in time and gives no turn. When no turn
    // is left, voiceCaptures falls back on the session's creation time.
    const startMs = numberOf(customMetadata?.audioOffset) ?? 0;
    if (startMs >= EPOCH_MS_FLOOR)
      byStart.set(startMs, { startMs, durationMs: numberOf(customMetadata?.duration) ?? 0 });
  }
  return [...byStart.values()];
}

export function activityCapturesOf({
  userId,
  recordings,
  chats,
  includeRemoved,
}: ActivitySources): ActivityCapture[] {
  // Captures come grouped by source, not sorted by time. The separators keep keys of one session
  // apart: at instant 5, session `s` gives `s+5` for typing and `s@5` for a voice turn.
  return [
    ...recordings.flatMap((row) => recordingCaptures(recordingOf(row), userId, includeRemoved)),
    ...chats.flatMap(({ session, activity }) => [
      ...typedCaptures(session, activity),
      ...voiceCaptures(session, activity),
    ]),
  ];
}

function recordingOf({ id, state }: SessionRecord): Recording {
  return {
    id,
    audioProfiles: datedAudio(state?.audioProfiles),
    removedAudio: datedAudio(state?.removedAudio),
    userProfiles: recordOf(state?.userProfiles),
  };
}

function datedAudio(profiles: unknown): Map<string, Audio> {
  const dated = new Map<string, Audio>();
  for (const [audioId, stored] of Object.entries(recordOf(profiles))) {
    const profile = recordOf(stored);
    const startMs = numberOf(profile.startTime);
    if (startMs !== undefined) dated.set(audioId, { startMs, profile });
  }
  return dated;
}

/**
 * With two accounts in the session, audio that names no maker matches nobody and is left out,
 * since `onlyAccount` is then undefined.
 */
function recordingCaptures(recording: Recording, userId: string, includeRemoved: boolean): ActivityCapture[] {
  const { id, audioProfiles, removedAudio, userProfiles } = recording;
  const accounts = Object.keys(userProfiles).filter((key) => key.startsWith('user_'));
  // Audio from before recordings named their maker belongs to the session's only account.
  const onlyAccount = accounts.length === 1 ? accounts[0] : undefined;
  // Current profiles are spread last, so audio found in both maps counts once, with its current
  // profile: removed a and b with current b and c give a, b and c.
  return [...(includeRemoved ? new Map([...removedAudio, ...audioProfiles]) : audioProfiles)]
    .filter(([, { profile }]) => (profile.userId || onlyAccount) === userId)
    .map(([audioId, { startMs, profile }]) => ({
      key: `${id}:${audioId}`,
      startMs,
      durationMs: numberOf(profile.durationMillis) ?? numberOf(profile.detectedSpeechDurationMillis) ?? 0,
      kind: 'recording',
      noSpeech: isMeasuredSilence(profile),
    }));
}

function typedCaptures({ id }: SessionRecord, { typedTimes }: ChatActivity): ActivityCapture[] {
  return typedTimes.map((startMs) => ({ key: `${id}+${startMs}`, startMs, durationMs: 0, kind: 'typed' }));
}

function voiceCaptures(session: SessionRecord, { turns, voiceEvidence }: ChatActivity): ActivityCapture[] {
  if (session.deviceSessionType !== 'voice') return [];
  if (turns.length > 0)
    return turns.map((turn) => ({ key: `${session.id}@${turn.startMs}`, kind: 'voice', ...turn }));
  // Spoken messages without usable start times still count once, as a capture of no length at the
  // session's creation.
  const startMs = instantOf(session.createTime);
  return voiceEvidence && startMs !== undefined
    ? [{ key: session.id, startMs, durationMs: 0, kind: 'voice' }]
    : [];
}
