import type { ComposedView } from '../conversation/message/composition.ts';
import type { ReplyReference } from '../conversation/message/message-reference.ts';

/** The messages of a chat that the product AI has not answered yet. */
export interface ChatQueue {
  sessionId: string;
  version: number;
  /** The task that runs. */
  active?: string;
  waiting: ChatQueueRow[];
}

export interface ChatQueueRow {
  taskId: string;
  text?: string;
  composed?: ComposedView;
  /** What was said is still on its way, or still being written down. */
  preparing?: 'receiving' | 'transcribing';
  ring: boolean;
  /** Goes on with a turn that waited for the user. */
  resume: boolean;
  steer?: { into: string; seq: number; rev?: number };
  steerRev?: number;
  at?: string;
  /** What it takes to send the same message once more, where that is possible. */
  again?: {
    words?: string;
    replyTo?: Pick<ReplyReference, 'messageId'> & Partial<ReplyReference>;
    source?: MessagePlace;
  };
}

export interface MessagePlace {
  sessionId: string;
  messageId: string;
}

/** "deleted" where the answer had not begun: then nobody has the message any more. */
export type ChatStopOutcome = 'deleted' | undefined;

/** What became of a message that was taken out of the queue. */
export type RemoveOutcome = 'running' | 'ran' | 'removed';
