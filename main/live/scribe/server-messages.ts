/**
 * What the realtime speech service says. A field of the wrong kind reads as absent and doesn't void its message;
 * a frame that names no type is nothing.
 */
import {
  filledText,
  numberOf,
  oneOf,
  present,
  readAll,
  recordOf,
  type StoredRecord,
  textOf,
} from '../../base/values/stored-values.ts';
import { ERROR_TYPES, type ScribeError } from './outcomes.ts';

const WORD_TYPES = ['word', 'spacing', 'audio_event'] as const;

export interface ScribeWord {
  text: string;
  type: (typeof WORD_TYPES)[number];
  /** Seconds from the connection's first sample. */
  start?: number;
  /**
   * Word times are optional: a word without them is kept for its text, and isTimed sorts it out
   * where times are needed.
   */
  end?: number;
  speaker?: string;
}

/** A name or number that the service found: offsets into the committed text. */
export interface ScribeEntity {
  text: string;
  type: string;
  startChar: number;
  /**
   * Exclusive, as the tests build it: "Ana" in "Call (Ana)" runs from 6 to 9.
   */
  endChar: number;
}

export interface SessionStarted {
  type: 'session_started';
  sessionId?: string;
  /**
   * Passed on as it came, unlike the fields beside it, so a reader has to check its type first.
   */
  sampleRate?: unknown;
  audioFormat?: unknown;
  vadSilenceSecs?: number;
}

export interface PartialTranscript {
  type: 'partial_transcript';
  text: string;
  words: ScribeWord[];
  turnProbability?: number;
}

export interface CommittedTranscript {
  type: 'committed_transcript';
  text: string;
  /**
   * Ties a diarized transcript to its segment even if their texts differ. The other companions
   * carry no number and are matched by text alone.
   */
  segmentIndex?: number;
}

/** What follows a committed transcript, about the same stretch of speech. */
export type CompanionMessage =
  | { type: 'committed_transcript_with_timestamps'; text: string; words: ScribeWord[]; language?: string }
  | { type: 'diarized_transcript'; text: string; words: ScribeWord[]; segmentIndex?: number }
  | { type: 'committed_transcript_entities'; text: string; entities: ScribeEntity[] }
  | { type: 'redacted_transcript'; text: string; redactedText: string }
  | { type: 'edited_transcript'; text: string; editedText: string };

export type ScribeMessage =
  | SessionStarted
  | PartialTranscript
  | CommittedTranscript
  | CompanionMessage
  | { type: 'speakers_merged'; from: string; to: string }
  | { type: 'warning' }
  | { type: 'error'; error: ScribeError }
  | { type: 'unknown'; name: string };

/**
 * Answers undefined both for a frame that isn't JSON and for one without a type, so callers need a
 * single check. A known type with missing fields still gives a message.
 */
export function parseServerMessage(data: string): ScribeMessage | undefined {
  let fields: StoredRecord;
  try {
    fields = recordOf(JSON.parse(data));
  } catch {
    return undefined;
  }
  const type = filledText(fields.message_type);
  // messageOf sets optional fields even when the service sent none. Whether such a key survives
  // matters: isRepeated in the transcripts asks for segmentIndex with "in", not for its value.
  return type === undefined ? undefined : present(messageOf(type, fields));
}

function messageOf(type: string, fields: StoredRecord): ScribeMessage {
  // Missing text becomes an empty one, which is harmless later: a committed transcript with blank
  // text opens no segment.
  const text = textOf(fields.text) ?? '';
  switch (type) {
    case 'session_started': {
      const config = recordOf(fields.config);
      return {
        type,
        sessionId: textOf(fields.session_id),
        sampleRate: config.sample_rate,
        audioFormat: config.audio_format,
        vadSilenceSecs: numberOf(config.vad_silence_threshold_secs),
      };
    }
    case 'partial_transcript':
      return { type, text, words: words(fields.words), turnProbability: numberOf(fields.turn_probability) };
    case 'committed_transcript':
      return { type, text, segmentIndex: numberOf(fields.segment_index) };
    case 'committed_transcript_with_timestamps':
      return { type, text, words: words(fields.words), language: filledText(fields.language_code) };
    case 'diarized_transcript':
      return { type, text, words: words(fields.words), segmentIndex: numberOf(fields.segment_index) };
    case 'speakers_merged': {
      const from = filledText(fields.from_speaker_id);
      const to = filledText(fields.to_speaker_id);
      // A merge needs both speakers. With one missing it is reported as unknown under its own type
      // name.
      return from && to ? { type, from, to } : { type: 'unknown', name: type };
    }
    case 'committed_transcript_entities':
      return { type, text, entities: entities(fields.entities) };
    case 'redacted_transcript':
      // The fallback is an empty text and not undefined, because a segment counts this companion
      // as arrived once the field is defined. With undefined it would wait out its full time.
      return { type, text, redactedText: textOf(fields.redacted_text) ?? '' };
    case 'edited_transcript':
      return { type, text, editedText: textOf(fields.edited_text) ?? '' };
    case 'warning':
      return { type };
    default: {
      // An error has no common message type: the type itself names the error. So this check comes
      // after all the known types, and what is no listed error either ends as unknown.
      const error = oneOf(ERROR_TYPES, type);
      return error ? { type: 'error', error } : { type: 'unknown', name: type };
    }
  }
}

function words(value: unknown): ScribeWord[] {
  return readAll(value, (entry) => {
    const fields = recordOf(entry);
    const text = textOf(fields.text);
    const type = oneOf(WORD_TYPES, fields.type);
    // Without text or a listed type an entry is no word. Missing times or a missing speaker don't
    // cost it its place, since its text is still part of the sentence.
    if (text === undefined || !type) return undefined;
    const speaker = filledText(fields.speaker_id);
    return present({ text, type, start: numberOf(fields.start), end: numberOf(fields.end), speaker });
  });
}

function entities(value: unknown): ScribeEntity[] {
  return readAll(value, (entry) => {
    const fields = recordOf(entry);
    const text = textOf(fields.text);
    const type = filledText(fields.entity_type);
    const startChar = numberOf(fields.start_char);
    const endChar = numberOf(fields.end_char);
    // The offsets are compared with undefined because 0 is a valid start, for an entity at the
    // very beginning of the text.
    if (text === undefined || !type || startChar === undefined || endChar === undefined) return undefined;
    return { text, type, startChar, endChar };
  });
}

/**
 * Spacing and audio events don't count even if they carry times, so the last timed word is the
 * last one really spoken. A start of 0 counts as a time.
 */
export function isTimed(word: ScribeWord): word is ScribeWord & { start: number; end: number } {
  return word.type === 'word' && word.start !== undefined && word.end !== undefined;
}

/**
 * Nothing is put between the words, because the spaces are entries of their own with type
 * "spacing".
 */
export function runTogether(spoken: readonly ScribeWord[]): string {
  return spoken.map(({ text }) => text).join('');
}

/** A time of the service on the meeting's timeline, for a connection whose first frame lay at the offset. */
export function meetingMs(offsetMs: number, seconds: number): number {
  // Only the service's part is rounded: 3.5 s at an offset of 1000 gives 4500. With an offset of 0
  // the result is milliseconds from the connection's start.
  return offsetMs + Math.round(seconds * 1000);
}
