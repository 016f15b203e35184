/**
 * The cards with which the product AI asks the user during a reply: a question to answer in words, and a tool
 * call to approve. The back end alone says whether a request still waits.
 */
import {
  flagOf,
  isRecord,
  isTexts,
  listOf,
  oneOf,
  present,
  recordOf,
  type StoredRecord,
  spokenText,
  textOf,
  trimmedText,
} from '../../base/values/stored-values.ts';
import type { SessionEvent } from '../events/session-event.ts';
import { type ApprovalProposal, approvalProposal } from './readable-action.ts';

const ASK_STATUSES = ['pending', 'answered', 'superseded'] as const;
export type AskStatus = (typeof ASK_STATUSES)[number];

/** The back end's words for the two decisions. Whatever can be approved can be declined, offered or not. */
export const ASK_APPROVE_OPTION = 'Approve';
export const ASK_DECLINE_OPTION = 'Decline';
export const MAX_EDITED_TEXT = 8000;

export interface AskPrompt {
  eventId: string;
  functionCallId: string;
  status: AskStatus;
  prompt: string;
  /** This computer keeps an answer to it, which has yet to arrive. */
  held?: true;
  /** An answer that was refused and stands nowhere else. */
  refused?: { taskId: string; words: string };
}

export interface ApprovalCard {
  type: 'ask';
  eventId: string;
  functionCallId: string;
  status: AskStatus;
  /** The card can't show what it asks to approve. */
  previewUnavailable?: true;
  ask: {
    prompt: string;
    options: string[];
    /** Markdown that explains the call. */
    content?: string;
    /** The user may answer in words. */
    freeText?: true;
    proposal?: ApprovalProposal;
  };
  decision?: ApprovalDecision;
}

export interface ApprovalDecision {
  selectedOption?: string;
  answer?: string;
  editedArgs?: { readonly [argument: string]: string };
}

interface AskRequest {
  functionCallId: string;
  status: AskStatus;
  ask: StoredRecord;
  decision: StoredRecord;
}

/** Everything the product AI asked for with this event: questions, approvals and connections. */
export function requestsOf(event: SessionEvent): StoredRecord[] {
  return listOf(event.customMetadata?.requestedAuthorizations).filter(isRecord);
}

function askRequests(event: SessionEvent): AskRequest[] {
  return requestsOf(event).flatMap((request) => {
    const functionCallId = textOf(request.functionCallId);
    const status = oneOf(ASK_STATUSES, request.status);
    if (request.type !== 'ask' || functionCallId === undefined || !status) return [];
    return [{ functionCallId, status, ask: recordOf(request.ask), decision: recordOf(request.decision) }];
  });
}

/** The first question of the event that is answered in words. */
export function askOf(event: SessionEvent): AskPrompt | undefined {
  for (const { functionCallId, status, ask } of askRequests(event)) {
    const prompt = trimmedText(ask.prompt);
    if (prompt && listOf(ask.options).length === 0)
      return { eventId: event.id, functionCallId, status, prompt };
  }
}

export function approvalsOf(event: SessionEvent): ApprovalCard[] {
  if (!event.id) return [];
  return askRequests(event).flatMap(({ functionCallId, status, ask, decision }) => {
    const prompt = textOf(ask.prompt);
    const options = offeredOptions(ask.options);
    if (prompt === undefined || !options) return [];
    const proposal = approvalProposal(ask.proposal);
    const isHidden = ask.proposal !== undefined && !proposal && !spokenText(ask.content);
    return present<ApprovalCard>({
      type: 'ask',
      eventId: event.id,
      functionCallId,
      status,
      previewUnavailable: isHidden ? true : undefined,
      ask: present<ApprovalCard['ask']>({
        prompt,
        options,
        content: textOf(ask.content),
        freeText: flagOf(ask.freeText),
        proposal,
      }),
      decision: approvalDecision(decision),
    });
  });
}

function offeredOptions(value: unknown): string[] | undefined {
  return isTexts(value) && value.length > 0 && !value.includes('') ? value : undefined;
}

function approvalDecision(stored: StoredRecord): ApprovalDecision | undefined {
  const selectedOption = textOf(stored.selectedOption);
  const answer = textOf(stored.answer);
  if (selectedOption === undefined && answer === undefined) return undefined;
  const editedArgs = isRecordOfTexts(stored.editedArgs) ? stored.editedArgs : undefined;
  return present<ApprovalDecision>({ selectedOption, answer, editedArgs });
}

function isRecordOfTexts(value: unknown): value is { [argument: string]: string } {
  return isRecord(value) && isTexts(Object.values(value));
}
