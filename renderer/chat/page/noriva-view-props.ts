/** What the window hands the chat with the product AI. The chat never navigates by itself: it calls back. */
import type { CoreStatus } from '../../../main/agents/daemon/core-status.ts';
import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { WorkCard } from '../../../main/library/transcript/work-card.ts';
import type { AskItem } from '../../kit/detail-head/ask-pane.ts';
import type { About, Back } from '../../kit/detail-head/way-back.ts';
import type { OpenedTabs } from '../../kit/right-column/right-panel.tsx';
import type { ProposalTarget } from '../../window/navigation/beside-target.ts';
import type { HandedTodo } from '../../work/hand-off/hand-off.ts';

export interface NorivaViewProps extends ChatCallbacks {
  core?: CoreStatus;
  conversations: readonly AgentConversationRow[];
  /** A chat's id or "new". Without it the main page shows the main chat. */
  topic?: string;
  /** It is drawn beside another page. */
  pane?: ChatPane;
  panel?: OpenedTabs & { onDismiss: () => void };
  companion?: ThreadBeside;
  /** The page was opened as the main chat, not by its id. */
  openedAsMain?: boolean;
  /** What the next message is about. */
  ask?: AskItem;
  asks?: readonly AskItem[];
  /** A new topic that is begun in a pane has a draft of its own, kept under this. */
  draftOf?: string;
  /** Is sent at once. */
  question?: string;
  /** A plan to bring into view, and the chat that holds it. */
  showPlan?: { id: string; sessionId: string };
  /** Names the event whose card the chat scrolls to, with each press anew. */
  landOn?: { card?: string };
  fromTodo?: About;
  fromAutomation?: (automationId: string, title: string) => About;
  back?: Back;
  proposalPane?: ProposalTarget;
}

export interface ChatPane {
  about?: About & { item: AskItem };
  /** An item that the composer offers to add. */
  offer?: AskItem;
  onNewTopic?: () => void;
  onExpand: () => void;
  onClose?: () => void;
  /** It is a tab of the right panel, which shows its title. */
  inTab?: boolean;
}

/** The thread that is open beside a chat, and the card in the chat that it belongs to. */
export interface ThreadBeside {
  id: string;
  anchor: string;
}

/** What leads on from the page. */
export interface WaysOn {
  /** Shows that chat in the same place. With a draft id: the pane's new topic has become that chat. */
  onTopic?: (id?: string, draftId?: string) => void;
  onToggleCompanion?: (thread: ThreadBeside) => void;
  onOpenConversation?: (id: string) => void;
}

export interface ChatCallbacks extends WaysOn {
  /**
   * For what an answer brings: a first message may take minutes to go up with its files, and whoever has gone elsewhere
   * by then isn't called back.
   */
  ifStillHere?: WaysOn;
  onAsked?: () => void;
  onPlanShown?: () => void;
  onMoveCompanion?: (oldAnchor: string, newAnchor: string) => void;
  onCloseThread?: (id: string) => void;
  onDeleteThread?: (thread: { sessionId: string; title: string; running: boolean; continues?: true }) => void;
  onOpenChat?: (id: string) => void;
  onOpenNeedsYou?: () => void;
  onOpenAutomations?: () => void;
  onOpenRun?: (card: WorkCard) => void;
  onOpenMemory?: () => void;
  onOpenConnectors?: () => void;
  /** Opens the page of the account's plan. */
  onOpenPlan?: () => void;
  onHandOff?: (provider: ConversationProvider, handed: HandedTodo) => Promise<unknown>;
  /** Answers the to-do's own chat, if it got one. */
  onStartTodo?: (todo: AskItem) => Promise<{ sessionId: string } | undefined>;
  onOpenTodo?: (todoId: string) => void;
  onShowSession?: (session: AskItem) => void;
  onOpenTodoChat?: (chat: { sessionId: string; provider: string }, todo: AskItem) => void;
  onOpenProposal?: (target: ProposalTarget) => void;
}
