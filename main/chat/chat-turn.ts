import type { ApprovalCard } from '../conversation/cards/ask-cards.ts';
import type { AuthorizationCard } from '../conversation/cards/authorization-card.ts';
import type { ReplyStep } from '../conversation/steps/reply-step.ts';

/** A file that the product AI made. */
export interface ChatArtifact {
  fileId: string;
  filename: string;
  mimeType?: string;
  version?: number;
}

/** The stretch of a reply that answers one task: offsets in UTF-16 units, the end left out. */
export interface AnswerRange {
  start: number;
  end: number;
  resultId: string;
  complete: boolean;
}

/** Where a message to the product AI stands, with the reply so far. */
export interface ChatTurnUpdate {
  taskId: string;
  sessionId: string;
  status: 'queued' | 'running' | 'completed' | 'failed' | 'aborted';
  text: string;
  answerRanges?: AnswerRange[];
  /** The chat's own log has the outcome: read the chat. */
  inChat?: boolean;
  authorizations?: AuthorizationCard[];
  approvals?: ApprovalCard[];
  artifacts?: ChatArtifact[];
  steps?: ReplyStep[];
  messages?: { id: string; text: string }[];
  error?: string;
  errorCode?: string;
  /** The back end won't take the message. */
  refused?: boolean;
  /** The message goes again by itself when the connection is back. */
  goesAgain?: boolean;
}

/** A message on its way into a reply that runs. */
export interface ChatSteer {
  sessionId: string;
  taskId: string;
  /** The task of the running turn. */
  into: string;
  seq: number;
  state: 'pending' | 'taken' | 'returned';
  text?: string;
  rev?: number;
  /** When it was sent, and when the reply took it. */
  at?: string;
  takenAt?: string;
  ring?: boolean;
}

/** A chat or thread has its lasting id. */
export interface ChatRenamed {
  from: string;
  to: string;
}

/** Without an id, every chat's queue may have changed. */
export interface ChatQueueChanged {
  sessionId?: string;
}
