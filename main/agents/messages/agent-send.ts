import type { MessageComposition } from '../../conversation/message/composition.ts';
import type { AgentSendFile } from '../../files/send-file.ts';
import type { CarriedSource, CarriedTodo } from '../threads/conversation-start.ts';

export interface AgentSendOptions {
  /** The agent plans first and changes nothing. */
  mode?: 'plan';
  /** Answer only once the back end has the message. */
  accepted?: true;
  /** Goes into the turn that runs. */
  interject?: true;
  files?: AgentSendFile[];
  sources?: CarriedSource[];
  replyTo?: { messageId: string };
  /** The conversation it was written in. */
  sourceSessionId?: string;
  clientMessageId?: string;
  todo?: CarriedTodo;
  composition?: MessageComposition;
}

/** An accepted message that could not go yet, and that this computer keeps. */
export type AgentSendOutcome = { kept: true } | undefined;

/** Takes a waiting message back, or stops a turn so that this waiting one goes. */
export type StopOptions = { withdraw: true } | { for: string };

/** Whether the message had already begun. */
export type StopOutcome = 'started' | undefined;

/** The request was closed before the user's own words reached it, and nobody has read them. */
export type AnswerOutcome = 'late' | undefined;
