/**
 * A committed transcript has only its text. Its times, speakers and entities follow in companion messages, in any
 * order and at times too late. Segments wait here for them, and finish strictly in the order they were committed.
 */
import { latinMarksText } from '../text/latin-marks.ts';
import type { FrozenPrefix } from '../text/sentence-preview.ts';
import type { Spellings } from '../text/turns.ts';
import { type FinishedSegment, finishSegment, type PendingSegment } from './finished-segment.ts';
import type { Companions } from './requests.ts';
import type { CommittedTranscript, CompanionMessage } from './server-messages.ts';

const COMPANION_WAIT_MS = 2000;
const LATE_KEPT = 16;

export interface SegmentsOptions {
  companions: Companions;
  spellings: Spellings;
  offsetMs: () => number;
}

/** The operations that take a time answer the segments that they finished. */
export interface Segments {
  receive: (
    message: CommittedTranscript | CompanionMessage,
    now: number,
    frozen?: FrozenPrefix,
  ) => FinishedSegment[];
  expire: (now: number) => FinishedSegment[];
  /** Finishes all with what they have. */
  close: () => FinishedSegment[];
  /** The committed text that is not a line yet. */
  settling: () => string;
  nextDeadline: () => number | undefined;
}

export function createSegments({ companions, spellings, offsetMs }: SegmentsOptions): Segments {
  const pending: PendingSegment[] = [];
  /** Finished incomplete. They take their late companions, which would else go to a newer one of the same text. */
  const late: PendingSegment[] = [];

  function attach(message: CompanionMessage): void {
    const [field, fields] = fieldsOf(message);
    const lacking = [...late, ...pending].filter((segment) => segment[field] === undefined);
    const number = message.type === 'diarized_transcript' ? message.segmentIndex : undefined;
    const segment =
      lacking.find(({ index }) => number !== undefined && index === number) ??
      lacking.find(({ text }) => text === message.text);
    if (segment) Object.assign(segment, fields);
  }

  function isComplete(segment: PendingSegment): boolean {
    return !(
      (companions.timestamps && !segment.timestamps) ||
      (companions.diarized && !segment.diarized) ||
      (companions.entities && !segment.entities) ||
      (companions.redacted && segment.redactedText === undefined) ||
      (companions.edited && segment.editedText === undefined)
    );
  }

  function drain(now: number): FinishedSegment[] {
    const finished: FinishedSegment[] = [];
    for (let [oldest] = pending; oldest; [oldest] = pending) {
      if (!isComplete(oldest)) {
        if (now - oldest.openedAt < COMPANION_WAIT_MS) break;
        if (late.push(oldest) > LATE_KEPT) late.shift();
      }
      pending.shift();
      finished.push(finishSegment(oldest, companions, spellings, offsetMs()));
    }
    return finished;
  }

  return {
    receive(message, now, frozen) {
      const { type, text } = message;
      if (type !== 'committed_transcript') attach(message);
      else if (text.trim()) pending.push({ index: message.segmentIndex, text, openedAt: now, frozen });
      return drain(now);
    },
    expire: drain,
    close: () => drain(Number.POSITIVE_INFINITY),
    settling() {
      const texts = pending.map(({ frozen, text }) => frozen?.tail ?? text.trim());
      return latinMarksText(texts.filter(Boolean).join(' '));
    },
    nextDeadline: () => pending[0] && pending[0].openedAt + COMPANION_WAIT_MS,
  };
}

/** The field of a segment that a companion fills, and all that it brings. */
function fieldsOf(message: CompanionMessage): [keyof PendingSegment, Partial<PendingSegment>] {
  switch (message.type) {
    case 'committed_transcript_with_timestamps':
      return ['timestamps', { timestamps: message.words, language: message.language }];
    case 'diarized_transcript':
      return ['diarized', { diarized: message.words }];
    case 'committed_transcript_entities':
      return ['entities', { entities: message.entities }];
    case 'redacted_transcript':
      return ['redactedText', { redactedText: message.redactedText }];
    case 'edited_transcript':
      return ['editedText', { editedText: message.editedText }];
  }
}
