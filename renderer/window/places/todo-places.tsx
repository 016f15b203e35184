/** The to-dos: their section, and one of them beside something else or alone. */
import { useMemo } from 'react';
import { useProposalsOn } from '../../kit/status/proposals.ts';
import { useShownTodos } from '../../kit/todos/use-shown-todos.ts';
import { TodoPane } from '../../todos/detail/todo-pane.tsx';
import { TodosView } from '../../todos/list/todos-view.tsx';
import type { TodosViewActions } from '../../todos/list/view-inputs.ts';
import { isListChat, type TodoTarget, threadOf, topicOf } from '../navigation/beside-target.ts';
import type { DetailEdge } from './detail-edge.ts';
import type { Place } from './place.ts';

export function TodosPlace({ place }: { place: Place }) {
  const { navigation, lists, state } = place;
  const { view, companion } = navigation.page;
  const thread = threadOf(companion);
  const about = (topicOf(companion) ?? thread)?.about;
  return (
    <TodosView
      shownTodos={useShownTodos()}
      selectedId={view.selectedId}
      conversations={lists.allConversations}
      actions={useSectionActions(place)}
      showNeedsYou={state.showNeedsYou}
      chatOpen={isListChat(view.section, companion)}
      linked={thread?.id}
      linkedTodo={about?.kind === 'todo' ? about.id : undefined}
    />
  );
}

function useSectionActions({ actions }: Place): TodosViewActions {
  const canWrite = useProposalsOn();
  return useMemo(
    () => ({
      onSelect: actions.pick,
      onOpenSession(id, how) {
        if (how) actions.openPageElsewhere({ section: 'sessions', selectedId: id }, how);
        else actions.openSession(id, 'left');
      },
      onOpenElsewhere: (selectedId, how) => actions.openPageElsewhere({ section: 'todos', selectedId }, how),
      onOpenSettings: () => actions.openSettings('todos'),
      onAsk: (item) => actions.askNoriva(item, 'left'),
      onSendTo: (items, pick) => actions.sendTo(items, pick, 'left'),
      onHandOff: actions.handTodo,
      onWrite: canWrite ? actions.writeTodo : undefined,
      onWorkTogether: canWrite ? actions.workTogether : undefined,
      onOpenChat: (chat, item) => actions.openTodoChat(chat, item, 'left'),
      onRunAgain: actions.runTodoAgain,
      onOpenConversation: (sessionId) => actions.openThread(sessionId, 'left'),
      onReviewPlan: actions.reviewPlan,
      onNeedsYouShown: actions.needsYouShown,
      onCloseChat: actions.closeCompanion,
    }),
    [actions, canWrite],
  );
}

interface TodoDetailPlaceProps {
  place: Place;
  target: TodoTarget;
  edge: DetailEdge;
}

export function TodoDetailPlace({ place, target: { todo }, edge }: TodoDetailPlaceProps) {
  const { actions, lists } = place;
  const { side, back, inTab, close } = edge;
  const canWrite = useProposalsOn();
  const page = { section: 'todos', selectedId: todo.id } as const;
  return (
    <TodoPane
      todo={todo}
      back={back}
      inTab={inTab}
      conversations={lists.allConversations}
      onClose={close}
      onOpenTodo={(id) => actions.openTodo(id, side)}
      onOpenPage={(selectedId) => actions.navigate({ section: 'todos', selectedId })}
      onOpenSession={(id, how) => {
        if (how) actions.openPageElsewhere({ section: 'sessions', selectedId: id }, how);
        else actions.openSession(id, side);
      }}
      onOpenElsewhere={(how) => actions.openPageElsewhere(page, how)}
      onAsk={(item) => actions.askNoriva(item, side)}
      onSendTo={(items, pick) => actions.sendTo(items, pick, side)}
      onHandOff={actions.handTodo}
      onWrite={canWrite ? actions.writeTodo : undefined}
      onOpenChat={(chat, item) => actions.openTodoChat(chat, item, side)}
      onRunAgain={actions.runTodoAgain}
    />
  );
}
