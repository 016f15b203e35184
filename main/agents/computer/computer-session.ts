import type { ConversationAgent } from '../../conversation/threads/agent-providers.ts';

/** A session that an agent keeps on a computer, whether it began here or in the agent's own application. */
export interface ComputerSession {
  deviceId: string;
  provider: ConversationAgent;
  threadId: string;
  title: string;
  /** The folder's label. */
  folder: string;
  workspaceId: string;
  /** Milliseconds. */
  lastActive: number;
  busy: boolean;
  startedAt?: number;
  /** The session that started it. */
  parentThreadId?: string;
}

export type OpenedSession = Omit<ComputerSession, 'folder' | 'lastActive' | 'busy'>;
