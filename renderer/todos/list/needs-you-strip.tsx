/*
 * Hands what waits for the user to `NeedsYouList` and turns the clicks there into the view's own
 * actions. Plans come from the agents' status, the items and rows from props. An ask arrives as a
 * bare plan id and is looked up first, while a to-do is selected before its chat is opened.
 */
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import type { NeedsYouItem, TodoReason } from '../../../main/shell/attention/needs-you-item.ts';
import { useApi } from '../../kit/api.tsx';
import { useAgentsStatus } from '../../kit/status/agents.ts';
import { NeedsYouList } from '../../work/needs-you/needs-you-list.tsx';
import type { ChatOfTodo } from '../model/todo-chats.ts';
import { askItem, type TodosViewProps } from './view-inputs.ts';

interface NeedsYouStripProps extends Pick<TodosViewProps, 'linked' | 'linkedTodo'> {
  items: readonly NeedsYouItem[];
  conversations: readonly AgentConversationRow[];
  todos: readonly LibraryTodo[];
  expanded: boolean;
  onExpand: (expanded: boolean) => void;
  chatOf: ChatOfTodo;
  onSelect: (id: string) => void;
  actions: Pick<TodosViewProps['actions'], 'onOpenConversation' | 'onReviewPlan' | 'onOpenChat'>;
}

/** What waits for the user, at the head of the to-dos. */
export function NeedsYouStrip({ chatOf, onSelect, actions, conversations, ...list }: NeedsYouStripProps) {
  const { library } = useApi();
  const { plans } = useAgentsStatus();

  // `plans` can be undefined or lack the id; then the click does nothing.
  function openAsk(planId: string) {
    const plan = plans?.find(({ id }) => id === planId);
    if (plan) actions.onReviewPlan(plan);
  }

  // Selecting comes first, so that a to-do whose chat has no session still gets selected. Only the
  // reason `unverified` marks it as seen, and a failure of that call is dropped without a word to
  // the user.
  function openTodo(todo: LibraryTodo, reason: TodoReason) {
    onSelect(todo.id);
    const chat = chatOf(todo);
    if (!chat?.sessionId) return;
    actions.onOpenChat({ sessionId: chat.sessionId, provider: chat.provider }, askItem(todo));
    if (reason === 'unverified') library.markTodoSeen(todo.id).catch(() => {});
  }

  return (
    <NeedsYouList
      {...list}
      rows={conversations}
      plans={plans}
      onOpen={actions.onOpenConversation}
      onOpenAsk={openAsk}
      onReviewPlan={actions.onReviewPlan}
      onOpenTodo={openTodo}
    />
  );
}
