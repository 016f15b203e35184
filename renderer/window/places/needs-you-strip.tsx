/*
 * Gathers what waits for the user and hands it to the list, together with the conversations, plans
 * and to-dos needed to draw and open each entry. What is open beside the page marks the linked
 * entry. Whether the list is expanded is held here, though the window's state can ask for it to be
 * opened.
 */
import { useEffect, useState } from 'react';
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import type { TodoReason } from '../../../main/shell/attention/needs-you-item.ts';
import { useApi } from '../../kit/api.tsx';
import { useNeedsYouList } from '../../kit/status/needs-you.ts';
import { useTodoRows } from '../../kit/todos/use-shown-todos.ts';
import { NeedsYouList } from '../../work/needs-you/needs-you-list.tsx';
import { todoChatOf } from '../../work/todo-chat/todo-chat.ts';
import { threadOf, topicOf } from '../navigation/beside-target.ts';
import type { Place } from './place.ts';

/** What waits for the user, at the head of the to-dos. */
export function NeedsYouStrip({ place: { navigation, actions, lists, state, agents } }: { place: Place }) {
  const { library } = useApi();
  const items = useNeedsYouList();
  const todos = useTodoRows().data ?? [];
  const [expanded, setExpanded] = useState(false);
  const { companion } = navigation.page;
  // The companion may be a chat or a thread, and either can be about a to-do; that to-do is then
  // marked as linked.
  const about = (topicOf(companion) ?? threadOf(companion))?.about;

  useEffect(() => {
    // The request is answered once: the list expands and the request is reported as done. It stays
    // expanded after that because its own state holds it.
    if (!state.showNeedsYou) return;
    setExpanded(true);
    actions.needsYouShown();
  }, [state.showNeedsYou, actions]);

  // An ask carries only the plan's id. If the plans are not there or no longer hold it, nothing
  // opens.
  function openAsk(planId: string) {
    const plan = agents.plans?.find(({ id }) => id === planId);
    if (plan) actions.reviewPlan(plan);
  }

  // The to-do is selected in any case, but the rest needs a chat with a session: without one the
  // steps end there and nothing is marked as seen.
  function openTodo(todo: LibraryTodo, reason: TodoReason) {
    actions.select(todo.id);
    const chat = todoChatOf(todo, lists.allConversations, (id) => lists.chats.find((each) => each.id === id));
    if (!chat?.sessionId) return;
    actions.openTodoChat({ sessionId: chat.sessionId, provider: chat.provider }, todo);
    // Only a to-do listed as unverified is marked, and after its chat was opened. A failure is
    // ignored, as the chat is open either way.
    if (reason === 'unverified') library.markTodoSeen(todo.id).catch(() => {});
  }

  return (
    <NeedsYouList
      items={items}
      rows={lists.conversations}
      plans={agents.plans}
      todos={todos}
      expanded={expanded}
      onExpand={setExpanded}
      linked={threadOf(companion)?.id}
      linkedTodo={about?.kind === 'todo' ? about.id : undefined}
      onOpen={(sessionId) => actions.openThread(sessionId)}
      onOpenAsk={openAsk}
      onReviewPlan={actions.reviewPlan}
      onOpenTodo={openTodo}
    />
  );
}
