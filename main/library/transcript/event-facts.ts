/** What a single stored event says about its row: its words, its run, its place in a recording. */
import { formatElapsed } from '../../base/values/elapsed.ts';
import {
  filledText,
  integerOf,
  numberOf,
  present,
  recordOf,
  type StoredRecord,
} from '../../base/values/stored-values.ts';
import { isAskAnswerId } from '../../conversation/cards/typed-answers.ts';
import { eventText, isUserAuthor, type SessionEvent } from '../../conversation/events/session-event.ts';
import { agentMessageOf, agentMessageTextOf } from '../../conversation/message/agent-message-header.ts';
import { envelopeOf, handedTodoText, readStampsOf } from '../../conversation/message/message-envelope.ts';
import { replyBasisOf, replyToOf } from '../../conversation/message/message-reference.ts';
import type { TranscriptTurn } from './transcript-turn.ts';

/** An audio offset from here on is a time of day, not a place in a recording. */
export const EPOCH_MS_FLOOR = 1_000_000_000_000;

/** The clock text of a place in a recording. */
export const formatOffset = formatElapsed;

export function metadataOf(event: SessionEvent): StoredRecord {
  return recordOf(event.customMetadata);
}

/** The words that an event shows; empty for one that only steers the machinery. */
export function turnText(event: SessionEvent): string {
  if (event.partial) return '';
  const metadata = metadataOf(event);
  const handed = handedTodoText(metadata);
  if (handed) return handed;
  if (metadata.inboxHandOff || metadata.scheduledRun) return '';
  if (!isUserAuthor(event.author)) return eventText(event.content);
  if (onlyResumes(recordOf(metadata.control))) return '';
  return agentMessageTextOf(metadata)?.trim() ?? eventText(event.content);
}

/** A granted authorization and a chosen option show on their cards. */
function onlyResumes({ kind, authorizationType, selectedOption }: StoredRecord): boolean {
  if (kind !== 'authorization_resume') return false;
  return authorizationType === 'oauth' || (authorizationType === 'ask' && typeof selectedOption === 'string');
}

/** A message of the user and all that the product AI did about it share a run. */
export function runKeyOf(event: SessionEvent): string {
  return event.invocationId || event.id;
}

export function queueTaskOf(event: SessionEvent): string | undefined {
  return filledText(metadataOf(event).queueTaskId);
}

/** The task into whose running reply the user sent these words. */
export function steeredInto(event: SessionEvent): string | undefined {
  return isUserAuthor(event.author) ? filledText(recordOf(metadataOf(event).steer).intoTaskId) : undefined;
}

export function isTranscribed(event: SessionEvent): boolean {
  return metadataOf(event).type === 'audio_transcription';
}

export function spokenIntoRing(event: SessionEvent): boolean {
  return isUserAuthor(event.author) && (metadataOf(event).source === 'ring' || isTranscribed(event));
}

export function recordingPosition(
  event: SessionEvent,
): Pick<TranscriptTurn, 'offsetMs' | 'audioId' | 'resultVersion'> {
  const metadata = metadataOf(event);
  const offsetMs = numberOf(metadata.audioOffset) ?? -1;
  const audioId = filledText(metadata.audioId);
  if (!isTranscribed(event) || !audioId || offsetMs < 0 || offsetMs >= EPOCH_MS_FLOOR) return {};
  return present({ offsetMs, audioId, resultVersion: filledText(metadata.resultVersion) });
}

/**
 * A line's event, and who the account says spoke it: each account that can see a recording corrects its speakers for
 * itself.
 */
export function lineOf(event: SessionEvent, userId: string): Pick<TranscriptTurn, 'eventId' | 'correction'> {
  const correction = isTranscribed(event)
    ? integerOf(recordOf(metadataOf(event).speakerCorrections)[userId])
    : undefined;
  return present({ eventId: filledText(event.id), correction });
}

export function chatMessageOf(event: SessionEvent): Partial<TranscriptTurn> {
  const metadata = metadataOf(event);
  const agentMessage = isUserAuthor(event.author) ? agentMessageOf(metadata) : undefined;
  return present({
    agentMessage,
    messageId: agentMessage?.messageId ?? (isAskAnswerId(event.id) ? undefined : filledText(event.id)),
    replyTo: replyToOf(metadata) ?? replyToOf(metadata.agentTurn),
    replyBasis: replyBasisOf(metadata.replyBasis),
    repliedBy: readStampsOf(metadata, 'repliedBy'),
    ...envelopeOf(metadata),
  });
}
