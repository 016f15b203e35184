import type { AgentsView } from '../../../main/agents/computer/agents-status.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';
import type { ChatCallbacks } from '../page/noriva-view-props.ts';

/** What the cards that point into other threads are drawn from. */
export interface CardSetting {
  /** The threads that this computer knows, as a list and by their ids. */
  threads: readonly AgentConversationRow[];
  threadOf: ReadonlyMap<string, AgentConversationRow>;
  chats: readonly LibraryChat[];
  agents: AgentsView;
  proposalsOn: boolean;
  /** The anchor of the thread that is open beside. */
  linked?: string;
  openProposalId?: string;
  modifiedPlanId?: string;
  actions: CardActions;
}

interface CardActions
  extends Pick<
    ChatCallbacks,
    'onHandOff' | 'onOpenRun' | 'onOpenTodo' | 'onOpenTodoChat' | 'onOpenProposal'
  > {
  openBeside: (sessionId: string, anchor: string) => void;
  closeBeside?: () => void;
  toggleModify: (planId: string) => void;
}
