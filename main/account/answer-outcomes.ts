/**
 * What the events of a product-AI answer say about it: whether it failed, whether it is complete, and which
 * results have reached this computer with it. An answer may take several attempts, each with its invocation.
 */
import { isUuid } from '../base/identifiers.ts';
import { isRecord, listOf, recordOf, type StoredRecord, spokenText } from '../base/values/stored-values.ts';
import { isUserAuthor, type SessionEvent } from '../conversation/events/session-event.ts';
import type { ResultIdentity } from './core-usage/result-deliveries.ts';

export interface AnswerOutcome {
  invocationId?: string;
  failed: boolean;
  complete: boolean;
}

/** Whether the event reports a response that went wrong, even if the attempt goes on after it. */
export function answerEventFailed(event: SessionEvent): boolean {
  const { errorMessage, error_message, finishReason, finish_reason } = event;
  return (
    wasCutShort(event) ||
    hasErrorCode(event) ||
    Boolean(errorMessage || error_message) ||
    [finishReason, finish_reason].some((reason) => reason && reason !== 'STOP')
  );
}

export function answerAttemptFailed(event: SessionEvent): boolean {
  if (wasCutShort(event)) return true;
  if (!answerEventFailed(event) || event.partial) return false;
  const parts = partsOf(event);
  // The model still waits for what it called, and answers after it.
  if (parts.some(({ functionCall }) => functionCall !== undefined)) return false;
  if (hasErrorCode(event)) return true;
  return !parts.some(({ functionResponse }) => functionResponse !== undefined) && !endsWithCodeResult(parts);
}

export function isCompleteAnswerEvent(event: SessionEvent): boolean {
  const { type, partial, turnComplete, content } = event;
  if (type === 'status' || type === 'retry' || partial === true || turnComplete === false) return false;
  if (answerEventFailed(event) || isOfAgent(event) || recordOf(content).role !== 'model') return false;
  if (listOf(metadataOf(event).requestedAuthorizations).some((each) => recordOf(each).type === 'oauth')) {
    return false;
  }
  const parts = partsOf(event);
  const calls = parts.some((part) => part.functionCall !== undefined || part.functionResponse !== undefined);
  return (
    !calls && !endsWithCodeResult(parts) && parts.some(({ text, thought }) => spokenText(text) && !thought)
  );
}

/** The outcome of an answer after one more of its events. */
export function answerAttemptOutcome(before: AnswerOutcome | undefined, event: SessionEvent): AnswerOutcome {
  const invocationId = spokenText(event.invocationId) ?? spokenText(event.invocation_id);
  const isNewAttempt = Boolean(before?.invocationId && invocationId && before.invocationId !== invocationId);
  const inherited = !isNewAttempt && before?.failed === true;
  const fails = answerAttemptFailed(event);
  const failed = inherited || fails;
  return {
    invocationId: inherited && !(fails && !invocationId) ? before?.invocationId : invocationId,
    failed,
    complete: !failed && isCompleteAnswerEvent(event),
  };
}

/** The results that events bring to this computer, each once. */
export function resultDeliveryIdentities(events: readonly SessionEvent[]): ResultIdentity[] {
  const found = new Map<string, ResultIdentity>();
  for (const event of events) {
    const identity = hasWords(event) ? (transcriptIn(event) ?? answerIn(event)) : undefined;
    if (identity) found.set(Object.values(identity).join(' '), identity);
  }
  return [...found.values()];
}

function transcriptIn(event: SessionEvent): ResultIdentity | undefined {
  const { type, audioId, resultVersion } = metadataOf(event);
  if (type !== 'audio_transcription' || !isUuid(audioId) || !isUuid(resultVersion)) return undefined;
  return { resultKind: 'transcript', resultId: audioId, resultVersion, contentState: 'complete' };
}

function answerIn(event: SessionEvent): ResultIdentity | undefined {
  const { queueTaskId, cutOffByError } = metadataOf(event);
  if (recordOf(event.content).role !== 'model' || isUserAuthor(event.author) || isOfAgent(event))
    return undefined;
  if (hasErrorCode(event) || cutOffByError === true || usageStopped(event) || !isUuid(queueTaskId))
    return undefined;
  return {
    resultKind: 'answer',
    resultId: queueTaskId,
    resultVersion: queueTaskId,
    contentState: 'snapshot',
  };
}

function hasWords({ content }: SessionEvent): boolean {
  if (typeof content === 'string') return spokenText(content) !== undefined;
  return listOf(recordOf(content).parts).some((part) => {
    const { text, thought, functionCall, functionResponse } = recordOf(part);
    return spokenText(text) && !thought && !functionCall && !functionResponse;
  });
}

function wasCutShort(event: SessionEvent): boolean {
  return event.interrupted === true || metadataOf(event).cutOffByError === true || usageStopped(event);
}

function hasErrorCode({ errorCode, error_code }: SessionEvent): boolean {
  return Boolean(errorCode || error_code);
}

/** The account had used up what it may use. */
export function usageStopped(event: SessionEvent): boolean {
  return (metadataOf(event).usageStopped ?? null) !== null;
}

/** Written by an agent on one of the user's computers, or by Tovra. */
function isOfAgent(event: SessionEvent): boolean {
  const { agent, agentTurn } = metadataOf(event);
  return (agent ?? agentTurn ?? null) !== null;
}

function endsWithCodeResult(parts: readonly StoredRecord[]): boolean {
  return parts.at(-1)?.codeExecutionResult !== undefined;
}

function partsOf({ content }: SessionEvent): StoredRecord[] {
  return listOf(recordOf(content).parts).map(recordOf);
}

function metadataOf({ customMetadata, custom_metadata }: SessionEvent): StoredRecord {
  const metadata = customMetadata ?? custom_metadata;
  return isRecord(metadata) ? metadata : {};
}
