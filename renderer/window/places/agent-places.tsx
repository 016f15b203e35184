/** A conversation with an agent: in the middle of the window, on its way there, or as a pane beside something else. */
import { useCallback, useMemo } from 'react';
import type { ComputerSession } from '../../../main/agents/computer/computer-session.ts';
import { pendingThreadId } from '../../../main/conversation/threads/agent-providers.ts';
import { AgentConversationView } from '../../agents/pane/agent-conversation-view.tsx';
import type { Companion } from '../../agents/pane/pane-inputs.ts';
import { bringCaret } from '../../composer/draft/awaited-caret.ts';
import { agentDraftKey } from '../../composer/draft/draft-keys.ts';
import type { AskItem } from '../../kit/detail-head/ask-pane.ts';
import type { OpenedTabs } from '../../kit/right-column/right-panel.tsx';
import { endCardId } from '../../kit/threads/conversation-rows.ts';
import { threadOrigin } from '../../kit/threads/thread-origin.ts';
import type { Side } from '../actions/tab-actions.ts';
import type { WindowActions } from '../actions/window-actions.ts';
import type { ThreadTarget } from '../navigation/beside-target.ts';
import type { StartingThread } from '../navigation/shell-view.ts';
import { useOpenedThread } from '../starts/use-opened-thread.ts';
import type { Place } from './place.ts';
import { originName, useAboutLine, useFromTodo } from './ways-back.ts';

export function ComputerThread({ place, thread }: { place: Place; thread: ComputerSession }) {
  return (
    <AgentConversationView
      sessionId={pendingThreadId(thread.threadId)}
      devices={place.agents.devices}
      thread={thread}
      threadFailure={useOpenedThread(thread, place.actions)}
    />
  );
}

interface MiddleConversationProps {
  place: Place;
  id: string;
  /** It is still being made. Its pane stays once it is there, with all that is half typed or open in it. */
  starting?: StartingThread;
  panel?: OpenedTabs;
}

export function MiddleConversation({ place, id, starting, panel }: MiddleConversationProps) {
  const { navigation, actions, lists, agents } = place;
  const { allConversations: threads, topics, mainChat } = lists;
  const row = useMemo(() => threads.find(({ sessionId }) => sessionId === id), [threads, id]);
  const label = originName(navigation, lists);
  const beside = useCallback((about: AskItem) => ({ id, anchor: `about-todo-${about.id}`, about }), [id]);
  const originOf = (chatId?: string) =>
    threadOrigin(
      row?.parent ?? chatId,
      { mainId: mainChat?.sessionId, topics, threads },
      { chat: actions.showTopic, thread: actions.openConversation },
    );

  return (
    <AgentConversationView
      {...useCallbacks(actions, 'left')}
      sessionId={id}
      starting={starting}
      threadFailure={starting && failureOf(starting, actions)}
      devices={agents.devices}
      panel={useMemo(() => panel && { ...panel, onLeave: actions.closeCompanion }, [panel, actions])}
      origin={label === undefined ? undefined : { label, onBack: actions.back }}
      originOf={originOf}
      fromTodo={useFromTodo(row?.todoId, '', beside, place)}
      onMoved={actions.openConversation}
    />
  );
}

function failureOf(starting: StartingThread, { runStart }: WindowActions) {
  const { failure: message, threadId } = starting;
  if (message === undefined) return undefined;
  function retry() {
    // The pressed button goes, and the next words would be lost with it.
    bringCaret(agentDraftKey(threadId));
    runStart(starting);
  }
  return { message, retry };
}

interface AgentPaneProps {
  place: Place;
  target: ThreadTarget;
  inTab: boolean;
}

export function AgentPane({ place, target, inTab }: AgentPaneProps) {
  const { actions, agents } = place;
  const { id, anchor, changes } = target;
  const about = useAboutLine(target.about, place);
  const companion = useMemo<Companion>(
    () => ({
      anchor,
      about,
      changes,
      inTab,
      onTab: (tab) => actions.showPaneTab({ id }, tab),
      onExpand: () => actions.openConversation(id),
      onClose: inTab ? undefined : actions.closeCompanion,
    }),
    [id, anchor, about, changes, inTab, actions],
  );
  const onMoved = useCallback(
    (to: string) =>
      actions.openBeside({ ...target, id: to, anchor: endCardId(to), changes: undefined }, 'right'),
    [target, actions],
  );

  return (
    <AgentConversationView
      {...useCallbacks(actions, 'right')}
      sessionId={id}
      devices={agents.devices}
      companion={companion}
      onMoved={onMoved}
    />
  );
}

function useCallbacks(actions: WindowActions, side: Side) {
  return useMemo(
    () => ({
      onOpenThread: (id: string) => actions.openThread(id, side),
      onOpenChat: (id: string) => actions.openChat(id, side),
      onNewChat: actions.startConversation,
      onDelete: actions.askToDelete,
    }),
    [actions, side],
  );
}
