/*
 * Turns the story of a meeting into the records that an account holds for it: an audio file entry,
 * a summary, a session, an event for each spoken line and the identities of the speakers. The
 * transcript drives most of this. The lengths of its lines give the offsets in the audio, and the
 * order in which speakers first appear gives their numbers, which events, summary and identities
 * must share. Ids are derived from the recording's name, so that to-dos can refer to a recording
 * by name. The people must be in the library first, as speakers are matched against them.
 */
import type { SessionEvent } from '../../../main/conversation/events/session-event.ts';
import { words } from '../back-end/sessions/events.ts';
import type { AudioProfile, SessionState } from '../back-end/sessions/sessions.ts';
import { withOwnNotes } from '../back-end/sessions/transcriptions.ts';
import { quietAudioBytes } from '../storage/quiet-audio.ts';
import { isoTime } from './diary.ts';
import {
  addFile,
  addSession,
  eventAt,
  type Library,
  personNamed,
  putFile,
  type SessionStory,
} from './library.ts';
import { namedId } from './named-id.ts';

const MINUTE = 60 * 1000;

export interface RecordingStory extends SessionStory {
  /**
   * The end, the size of the audio and the offset of each line are all worked out from this.
   */
  minutes: number;
  /** A line for each thing that was said: "Mika: Good morning." Speakers get their numbers in this order. */
  transcript: string;
  /** Who speaks although nobody has said so yet: names that are only guessed. */
  unnamed?: string[];
  /** The summary in Markdown. "[Mika]" stands for a speaker. */
  notes: string;
  /** What the user typed during the meeting. */
  ownNotes?: string;
  /** The first sentence of the summary, for lists. */
  gist: string;
  /**
   * Spread last into the session's state, so a key given here replaces the whole derived value and
   * isn't merged with it.
   */
  state?: SessionState;
}

export function addRecording(library: Library, story: RecordingStory): void {
  const { name, startedAt, minutes, transcript, notes, ownNotes, gist, unnamed = [] } = story;
  const { records } = library;
  const durationMillis = minutes * MINUTE;
  const endedAt = startedAt + durationMillis;
  const lines = spokenLines(transcript);
  // A Set keeps the order of first appearance: lines by Mika, Tomás and Mika again give Mika
  // number 1 and Tomás number 2.
  const speakers = [...new Set(lines.map(({ speaker }) => speaker))];
  // Comes before the session and the events, since both refer to the audio by this id.
  const audioId = addAudio(library, story);

  // The lookahead spares Markdown links, whose bracket is followed by a parenthesis. A bracket
  // that names no speaker stays as it was written.
  const numbered = notes.replace(
    /\[([^\]]+)\](?!\()/g,
    (token, speaker) => tokenOf(library, speakers, speaker) ?? token,
  );
  const summary = addFile(library, {
    name: 'summary.md',
    alias: `${story.title}.md`,
    mimeType: 'text/markdown',
    content: ownNotes ? withOwnNotes(numbered, ownNotes) : numbered,
    addedAt: endedAt + 2 * MINUTE,
    session: name,
  });
  const profile: AudioProfile = {
    status: 'success',
    startTime: startedAt,
    durationMillis,
    detectedSpeechDurationMillis: Math.round(durationMillis * 0.9),
    userId: library.owner.id,
  };
  // Uses the same moment as the summary file, two minutes after the end. Typed notes bring the
  // live state with them; without notes both keys are absent.
  const { id } = addSession(library, story, endedAt + 2 * MINUTE, {
    sessionType: 'recording',
    description: 'Meeting notes from Noriva for Mac',
    state: {
      audioProfiles: { [audioId]: profile },
      sessionSummary: gist,
      summaryArtifact: { fileId: summary.id, generatedAt: summary.updateTime },
      ...(ownNotes && { userNotes: { text: ownNotes, editedAt: isoTime(endedAt) }, live: liveState(story) }),
      ...story.state,
    },
  });
  // Stored under the session's id, where lineHolding looks later.
  records.events[id] = lines.map(toEvent({ ...story, audioId, speakers, durationMillis }));
  identifySpeakers(library, id, speakers, unnamed);
}

/** A recording that has no transcript, for the reason that its audio's profile gives. */
export function addSilentRecording(
  library: Library,
  story: SessionStory & { minutes: number },
  profile: Partial<AudioProfile>,
): void {
  const { startedAt, minutes } = story;
  const durationMillis = minutes * MINUTE;
  const audioId = addAudio(library, story);
  const userId = library.owner.id;
  const recorded: AudioProfile = { status: 'success', startTime: startedAt, durationMillis, userId };
  // The given profile is spread over the successful one, so the caller's status wins and fields
  // that it leaves out keep their values.
  addSession(library, story, startedAt + durationMillis, {
    sessionType: 'recording',
    hasEvents: false,
    state: { audioProfiles: { [audioId]: { ...recorded, ...profile } } },
  });
}

function liveState({ startedAt, minutes }: RecordingStory) {
  const endedAt = isoTime(startedAt + minutes * MINUTE);
  return { startedAt: isoTime(startedAt), transcript: 'live', delivered: true, endedAt };
}

function addAudio(
  library: Library,
  { name, startedAt, minutes }: SessionStory & { minutes: number },
): string {
  const durationMillis = minutes * MINUTE;
  // The first 16 characters reach down to the minute, and "T" and ":" become hyphens, so a start
  // at 09:30 ends the name in "09-30.wav".
  const fileName = `${isoTime(startedAt).slice(0, 16).replace(/[T:]/g, '-')}.wav`;
  const { id } = putFile(library, {
    id: namedId(`audio of ${name}`),
    name: fileName,
    mimeType: 'audio/wav',
    size: quietAudioBytes(durationMillis),
    createTime: isoTime(startedAt + durationMillis),
    directoryPath: '/recordings',
    sessionId: namedId(name),
    metadata: { fileAliasName: fileName, durationMillis, capturedAt: startedAt },
  });
  return id;
}

interface SpokenWords {
  speaker: string;
  text: string;
  /** How much was said before, as a share of everything. */
  from: number;
  /**
   * This line's part of all the text, by characters. The shares of a transcript add up to 1.
   */
  share: number;
}

/** Long lines take longer to say, so the lines are spread by their lengths. */
function spokenLines(transcript: string): SpokenWords[] {
  const lines = transcript
    .trim()
    .split('\n')
    .map((line) => {
      // Splits at the first colon, western or full-width, so "Mika: At 10:30." keeps "At 10:30."
      // as its text. A line that doesn't fit gets an empty speaker and an empty text, and so a
      // share of 0.
      const [, speaker = '', text = ''] = /^\s*([^:：]+)[:：]\s*(.+)$/.exec(line) ?? [];
      return { speaker, text };
    });
  // The divisor for every share, so a transcript needs at least one line with text.
  const all = lines.reduce((sum, { text }) => sum + text.length, 0);
  let before = 0;
  return lines.map((line) => {
    const from = before;
    const share = line.text.length / all;
    // Lines of 30, 10 and 60 characters get the shares 0.3, 0.1 and 0.6 and begin at 0, 0.3 and
    // 0.4.
    before += share;
    return { ...line, from, share };
  });
}

interface Spoken {
  name: string;
  startedAt: number;
  audioId: string;
  speakers: string[];
  durationMillis: number;
}

/**
 * Returns the function for map, so that all events of a recording share one transcript id, as
 * invocationId and as resultVersion.
 */
function toEvent({ name, startedAt, audioId, speakers, durationMillis }: Spoken) {
  const result = namedId(`transcript of ${name}`);
  return ({ speaker, text, from, share }: SpokenWords, place: number): SessionEvent => {
    // In ten minutes, a line from 0.3 with a share of 0.1 starts at 180,000 ms. Its duration is
    // 54,000 ms, as a tenth of its time is left as a pause.
    const audioOffset = Math.round(from * durationMillis);
    return eventAt(`${name} line ${place}`, startedAt + audioOffset, {
      author: `Speaker ${speakers.indexOf(speaker) + 1}`,
      invocationId: result,
      content: words(text),
      customMetadata: {
        type: 'audio_transcription',
        audioId,
        audioOffset,
        duration: Math.round(share * durationMillis * 0.9),
        resultVersion: result,
      },
    });
  };
}

/** The line of a recording that holds some words, for what refers to it. */
export function lineHolding({ records }: Library, name: string, text: string): SessionEvent {
  // Searches the content as JSON, whatever its structure, and takes the first match. Words with a
  // double quote or a line break don't match, because JSON escapes them.
  const line = records.events[namedId(name)]?.find(({ content }) => JSON.stringify(content).includes(text));
  // Also thrown when there is no recording of that name, so a changed transcript shows up at once
  // in whatever quotes it.
  if (!line) throw new Error(`Nobody says "${text}" in "${name}".`);
  return line;
}

function tokenOf(library: Library, speakers: string[], speaker: string): string | undefined {
  // Asked first, so the owner becomes "[You]" and never a number, even as one of the speakers.
  if (personNamed(library, speaker)?.isSelf) return '[You]';
  const number = speakers.indexOf(speaker) + 1;
  // indexOf gives -1 for somebody who doesn't speak, which makes 0 here; the caller then keeps the
  // bracket.
  return number > 0 ? `[Speaker ${number}]` : undefined;
}

/**
 * Sorts the speakers into confirmed identities and suggestions. A name in unnamed is only
 * suggested, even if the library knows the person. A speaker who is neither known nor in unnamed
 * gets no entry and stays a number.
 */
function identifySpeakers(library: Library, sessionId: string, speakers: string[], unnamed: string[]): void {
  // The ids hang on the place, so another order of first appearance gives a speaker another id and
  // number.
  const known = speakers.map((speaker, place) => ({
    id: namedId(`${sessionId} speaker ${place}`),
    speakerNo: place + 1,
    speaker,
    person: personNamed(library, speaker),
  }));
  library.records.speakers[sessionId] = {
    labels: {},
    identities: known.flatMap(({ speaker, person, ...identity }) =>
      person && !unnamed.includes(speaker)
        ? [
            {
              ...identity,
              personId: person.id,
              displayName: person.displayName,
              status: person.isSelf ? 'auto_confirmed' : 'confirmed',
              source: person.isSelf ? 'voice' : 'user',
            },
          ]
        : [],
    ),
    suggestions: known.flatMap(({ speaker, person, ...guess }) =>
      unnamed.includes(speaker)
        ? [
            {
              ...guess,
              ...(person && { personId: person.id, displayName: person.displayName }),
              nameHint: speaker,
              source: person ? 'voice' : 'mention',
            },
          ]
        : [],
    ),
  };
}
