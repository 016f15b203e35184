/** What the stand-in daemon and the stand-in back end say to each other. The application sees none of it. */
import type { StoredRecord } from '../../../main/base/values/stored-values.ts';
import type { AgentAnswer, AgentRequest } from '../../../main/conversation/events/agent-request.ts';
import type { TurnItem } from '../../../main/conversation/events/turn-item.ts';
import type { BackgroundTask } from '../../../main/conversation/threads/agent-info.ts';
import type { ConversationAgent } from '../../../main/conversation/threads/agent-providers.ts';

export const PAIR_PATH = '/agents/desktop/pair';
export const LINK_PATH = '/agents/desktop/link';

export interface PairRequest {
  code: string;
  name: string;
  /** The same at every pairing, so that a computer finds its conversations again. */
  machine: string;
}

export interface Paired {
  deviceId: string;
  deviceToken: string;
}

export interface Task {
  id: string;
  sessionId: string;
  provider: ConversationAgent;
  workspaceId: string;
  threadId: string;
  text: string;
  mode?: string;
  model?: string;
  effort?: string;
  /** A daemon has reported on it: perhaps one that is no more. */
  isBegun: boolean;
}

export interface TurnReport {
  taskId: string;
  status: 'running' | 'completed' | 'failed';
  items: TurnItem[];
  reply: string;
  request?: AgentRequest;
  error?: { code: string; message: string; retryable: boolean };
}

export interface UndoCall {
  taskId: string;
  /** Without it the files are only counted. */
  restore?: true;
}

export interface Restored {
  restore: number;
  /** Files that were changed since. */
  skip: number;
}

export type ToDaemon =
  /** All that the computer should be at. A turn that is no longer among it was stopped. */
  | { type: 'work'; tasks: Task[] }
  | { type: 'answer'; requestId: string; answer: AgentAnswer }
  | { type: 'stop-background'; taskIds: string[] }
  /** The product AI adds a line to a file. It is undone as a task of the checkpoint's id. */
  | { type: 'add-line'; checkpointId: string; path: string; line: string }
  | ({ type: 'undo'; id: string } & UndoCall);

export type FromDaemon =
  | { type: 'computer'; facts: StoredRecord }
  | ({ type: 'turn' } & TurnReport)
  | { type: 'background'; sessionId: string; task: BackgroundTask; isOver?: true }
  | ({ type: 'undone'; id: string } & Restored)
  | { type: 'leave' };
