import type { ChainState } from '../../conversation/message/message-chain.ts';
import type { ConversationMessage } from '../../conversation/message-list/conversation-message.ts';
import type { AgentInfo } from '../../conversation/threads/agent-info.ts';
import type { ReadState } from '../../library/records/library-session.ts';

/** A conversation with an agent on a computer. */
export interface AgentConversation
  extends Omit<AgentInfo, 'providerThreadId' | 'parentThreadId' | 'todoId'>,
    ReadState {
  sessionId: string;
  title: string;
  messages: ConversationMessage[];
  chain?: ChainState;
  /** Opens it in the agent's own application. */
  appLink?: string;
  /** The agent keeps a thread of its own for it. */
  hasThread?: true;
  /** The back end doesn't have it yet. */
  starting?: true;
  /** A thread of a computer that is only looked at so far. */
  pending?: true;
  /** Of its messages, for a page that follows it. */
  revision?: number;
}
