/** What the window hands to the pane of an agent's conversation. A control whose input is absent isn't drawn. */
import type { AgentsComputer } from '../../../main/agents/computer/agents-status.ts';
import type { ComputerSession } from '../../../main/agents/computer/computer-session.ts';
import type { ConversationAgent } from '../../../main/conversation/threads/agent-providers.ts';
import type { ChangesTarget } from '../../conversation/changes/changes-target.ts';
import type { ColumnTabs } from '../../conversation/page/use-right-column.ts';
import type { About, Parent } from '../../kit/detail-head/way-back.ts';
import type { StartingThread } from '../../window/navigation/shell-view.ts';

export type PaneView = 'conversation' | 'changes' | 'files';

/** The conversation stands beside something else. */
export interface Companion {
  /** The id of the card that it was opened from. */
  anchor: string;
  about?: About;
  /** It is a tab of a chat's panel, which names and closes it. */
  inTab?: boolean;
  /** Asks for the changes or the files instead of the conversation. */
  changes?: ChangesTarget;
  onTab?: (view: PaneView) => void;
  onExpand: () => void;
  onClose?: () => void;
}

export interface AgentConversationViewProps {
  /** For a thread that is no conversation yet, the id that stands in for one. */
  sessionId: string;
  devices: readonly AgentsComputer[];
  thread?: ComputerSession;
  starting?: StartingThread;
  /** Why neither of those two became a conversation. */
  threadFailure?: { message: string; retry: () => void };
  companion?: Companion;
  /** Where the user came from. */
  origin?: Parent;
  /** Given the chat that handed the work over, where that is known. */
  originOf?: (chatId?: string) => Parent | undefined;
  fromTodo?: About;
  panel?: ColumnTabs;
  onDelete?: (thread: { sessionId: string; title: string; running: boolean }) => void;
  onOpenThread?: (sessionId: string) => void;
  onOpenChat?: (chatId: string) => void;
  /** It goes on in another folder, under this id. */
  onMoved?: (sessionId: string) => void;
  onNewChat?: (provider: ConversationAgent, deviceId: string) => void;
}
