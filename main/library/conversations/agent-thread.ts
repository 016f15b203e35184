/** The threads that agents keep of their own, beside the conversations that the back end stores. */
import type { LocalReadState, LocalTurn } from '../../conversation/events/local-turns.ts';
import type { ConversationAgent } from '../../conversation/threads/agent-providers.ts';

export interface ThreadRef {
  provider: ConversationAgent;
  /** The computer that runs the agent. */
  deviceId: string;
  workspaceId?: string;
  /** The agent's own id of it. */
  threadId: string;
  /** How it is shown until it is continued as a conversation. */
  title?: string;
  folder?: string;
}

/** The thread behind a conversation, and whether its turns may be read from the computer now. */
export interface AgentThread extends Omit<ThreadRef, 'title' | 'folder'>, LocalReadState {}

/** The places of the first and the last held turn in the whole thread. */
export interface TurnPosition {
  first: number;
  last: number;
}

/** What this computer has read of a thread. */
export interface ThreadTurns {
  turns: readonly LocalTurn[];
  bounds?: TurnPosition;
  /** The thread itself wasn't read: these turns were reported since, and others may lie before them. */
  unread?: true;
}

/** The agent's own application runs a turn for these words of the user. */
export interface RunningReport {
  user: string;
  at?: string;
  /** How long the report holds, in milliseconds of the epoch. */
  until?: number;
}

export interface ThreadRunning {
  running?: RunningReport;
  /** How long it is known whether the thread runs. */
  until: number;
  /** This computer's daemon said so. */
  here?: true;
}

export function threadKey(thread: Pick<ThreadRef, 'deviceId' | 'provider' | 'threadId'>): string {
  return [thread.deviceId, thread.provider, thread.threadId].join('\n');
}
