import type { ApprovalCard, ApprovalDecision } from '../conversation/cards/ask-cards.ts';
import type { AuthorizationCard } from '../conversation/cards/authorization-card.ts';
import type { MessageComposition } from '../conversation/message/composition.ts';
import type { MessagePlace } from './chat-queue.ts';

/** The words of every message that lets a turn go on after the user answered a card. */
export const ASK_RESUME_MESSAGE = 'Authorization completed. Continue the previous request.';

/** Why a message can't be tried again: this computer holds it no more. */
export const NO_LONGER_PENDING = 'Message is no longer pending.';

export interface ChatSendOptions {
  /** Answer only once the back end has the message. */
  accepted?: true;
  replyTo?: { messageId: string };
  /** The chat that a new chat is started from. */
  parent?: string;
  taskId?: string;
  /** The id that a new chat is to have. */
  chatId?: string;
  /** Where it was written. */
  source?: MessagePlace;
  composition?: MessageComposition;
}

export interface ChatSendResult {
  sessionId: string;
  taskId: string;
  /** This computer keeps it, to send it again. */
  kept?: true;
}

interface Resume {
  kind: 'authorization_resume';
  eventId: string;
}

/** Goes with a message that answers a question or an approval. */
export interface AskResume extends Resume {
  authorizationType: 'ask';
  functionCallId: string;
  selectedOption?: string;
  answer?: string;
  editedArgs?: EditedTexts;
}

/** Goes with the message that follows a connected app. */
export interface ConnectorResume extends Resume {
  authorizationType: 'oauth';
  status: 'connected';
  app: string;
  connectionId: string;
}

export type ResumeControl = AskResume | ConnectorResume;

/** By the reference of the text that the user changed. */
export interface EditedTexts {
  readonly [reference: string]: string;
}

export interface ResumeSent {
  taskId: string;
  kept: boolean;
}

export interface AskAnswerDraft {
  eventId: string;
  functionCallId: string;
  answer: string;
}

/** Either an option or words. */
export interface ApprovalAnswerDraft {
  eventId: string;
  functionCallId: string;
  selectedOption?: string;
  answer?: string;
  editedArgs?: EditedTexts;
}

export type ApprovalAnswered = ResumeSent | { alreadyAnswered: true };
export type AuthorizationResumed = ResumeSent | { alreadyConnected: true };

/** What this computer already holds for a card: a message that lets its turn go on. */
export interface HeldResume {
  taskId: string;
  failed: boolean;
  /** The back end did not take it, and may take another one. */
  refused?: true;
}

export type HeldApproval = ApprovalCard & { resume?: HeldResume & { decision: ApprovalDecision } };
export type HeldAuthorization = AuthorizationCard & { resume?: HeldResume };
