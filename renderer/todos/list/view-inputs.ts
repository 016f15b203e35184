import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import type { AskItem } from '../../kit/detail-head/ask-pane.ts';
import type { Elsewhere } from '../../kit/platform.ts';
import type { RecipientPick } from '../../kit/threads/recipients.ts';
import type { ShownTodos } from '../../kit/todos/use-shown-todos.ts';
import type { HandedTodo } from '../../work/hand-off/hand-off.ts';
import type { PlanToReview } from '../../work/needs-you/needs-entries.ts';

/** What the section may ask of the window. All of it stays the same from drawing to drawing. */
export interface TodosViewActions {
  onSelect: (id: string) => void;
  onOpenSession: (sessionId: string, how?: Elsewhere) => void;
  onOpenElsewhere: (todoId: string, how: Elsewhere) => void;
  onOpenSettings: () => void;
  onAsk: (item: AskItem) => void;
  onSendTo: (items: AskItem[], pick: RecipientPick) => void;
  onHandOff: (provider: ConversationProvider, handed: HandedTodo) => Promise<unknown>;
  /** Writes a message first. */
  onWrite?: (item: AskItem, provider?: ConversationProvider) => void;
  /** Several to-dos in one new thread. */
  onWorkTogether?: (provider: ConversationProvider | 'noriva', todos: AskItem[]) => Promise<unknown>;
  onOpenChat: (chat: { sessionId: string; provider: string }, item: AskItem) => void;
  onRunAgain: (item: AskItem) => void;
  onOpenConversation: (sessionId: string) => void;
  onReviewPlan: (plan: PlanToReview) => void;
  onNeedsYouShown: () => void;
  onCloseChat: () => void;
}

export interface TodosViewProps {
  shownTodos: ShownTodos;
  selectedId?: string;
  conversations: readonly AgentConversationRow[];
  actions: TodosViewActions;
  /** The list of what waits for the user is to open. */
  showNeedsYou?: boolean;
  /** A chat takes the place of the detail. */
  chatOpen: boolean;
  /** What that chat is, and the to-do that it's about. */
  linked?: string;
  linkedTodo?: string;
}

export function askItem({ id, title }: Pick<LibraryTodo, 'id' | 'title'>) {
  return { kind: 'todo', id, title } as const satisfies AskItem;
}
