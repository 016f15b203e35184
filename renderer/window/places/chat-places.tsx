/** The chat with the product AI: in the middle of the window, or as a pane beside something else. */
import { useCallback, useMemo } from 'react';
import { NorivaView } from '../../chat/page/noriva-view.tsx';
import type { ChatCallbacks, ChatPane, WaysOn } from '../../chat/page/noriva-view-props.ts';
import { type AskItem, sameItem } from '../../kit/detail-head/ask-pane.ts';
import { backTo } from '../../kit/detail-head/way-back.ts';
import type { OpenedTabs } from '../../kit/right-column/right-panel.tsx';
import type { Side, TabActions } from '../actions/tab-actions.ts';
import type { WindowActions } from '../actions/window-actions.ts';
import { aboutKey, type TopicTarget, threadOf } from '../navigation/beside-target.ts';
import { withPaneTopic } from '../navigation/pane-topic.ts';
import { viewOfTopic } from '../navigation/shell-view.ts';
import type { Place } from './place.ts';
import { originName, useAboutLine, useFromAutomation, useFromTodo } from './ways-back.ts';

interface MiddleChatProps {
  place: Place;
  panel?: OpenedTabs;
  openedAsMain: boolean;
}

/**
 * The chat in the middle of the window. It hands NorivaView two sets of ways on: the callbacks act
 * on the window as it is when they are called, while ifStillHere goes through steps made for the
 * topic and draft of this page.
 */
export function MiddleChat({ place, panel, openedAsMain }: MiddleChatProps) {
  const { navigation, actions, lists, state, core } = place;
  const { view, companion } = navigation.page;
  // Undefined until the list of chats holds this id, as with a draft. NorivaView still gets
  // view.topic itself, so the two can differ for a while.
  const shown = useMemo(() => lists.chats.find(({ id }) => id === view.topic), [lists.chats, view.topic]);
  const topic = shown?.id;
  const callbacks = useMemo(() => middleCallbacks(actions, topic), [actions, topic]);
  // Rebuilt when the topic or the draft changes, since fromHere takes both as the place the steps
  // belong to.
  const ifStillHere = useMemo<WaysOn>(() => {
    const here = actions.fromHere({ section: 'noriva', topic: view.topic, draftOf: view.draftOf });
    return {
      ...waysOn(here),
      // Replaces the onTopic of waysOn, which knows no draft. With ('a', 'd') the pane topic of
      // draft d is set to a, and then this page becomes a; with 'a' alone only the second happens;
      // without an id a topic is shown without naming one.
      onTopic(id, draftId) {
        if (id && draftId) actions.setPaneTopic(id, draftId);
        if (id) here.becomeTopic(id);
        else here.showTopic();
      },
    };
  }, [actions, view.topic, view.draftOf]);
  // A chat that is not in the list yet goes by 'new', the same word TopicPane takes for a topic
  // that has still to be made.
  const beside = useCallback((about: AskItem) => ({ topic: topic ?? 'new', about }), [topic]);
  const origin = view.fromContent && originName(navigation, lists);

  return (
    <NorivaView
      {...callbacks}
      ifStillHere={ifStillHere}
      core={core}
      conversations={lists.conversations}
      topic={view.topic}
      openedAsMain={openedAsMain}
      ask={view.ask}
      draftOf={view.draftOf}
      question={view.question}
      landOn={view}
      showPlan={state.showPlan}
      companion={threadOf(companion)}
      proposalPane={companion && 'proposal' in companion ? companion : undefined}
      panel={useMemo(() => panel && { ...panel, onDismiss: actions.closeCompanion }, [panel, actions])}
      back={useMemo(() => (origin ? backTo(origin, actions.back) : undefined), [origin, actions])}
      fromTodo={useFromTodo(shown?.todoId, shown?.title ?? '', beside, place)}
      fromAutomation={useFromAutomation(view.topic, place)}
    />
  );
}

interface TopicPaneProps {
  place: Place;
  target: TopicTarget;
  inTab: boolean;
}

/**
 * The chat as a pane. While its topic is 'new' it hands on what it is about and what it asks; once
 * there is an id both are left out, but draftOf still comes from aboutKey, so the draft is found
 * by its subject and not by the chat.
 */
export function TopicPane({ place, target, inTab }: TopicPaneProps) {
  const { actions, lists, state, core } = place;
  const { topic, about, asks } = target;
  const isNew = topic === 'new';
  const aboutLine = useAboutLine(about, place);
  const { shownItem } = state;
  // The item on show is offered to the chat unless it is an automation or already the subject of
  // this pane.
  const offer = shownItem?.kind === 'automation' || sameItem(shownItem, about) ? undefined : shownItem;

  // A new topic keeps the subject and the asks of the old one and replaces only the companion of
  // the page. A pane about an automation offers none, and a pane in a tab gets no close button of
  // its own.
  const pane = useMemo<ChatPane>(
    () => ({
      about: aboutLine,
      offer,
      inTab,
      onNewTopic:
        about?.kind === 'automation'
          ? undefined
          : () => actions.inPlace((page) => ({ ...page, companion: { topic: 'new', about, asks } })),
      onExpand: () => actions.navigate(viewOfTopic(target)),
      onClose: inTab ? undefined : actions.closeCompanion,
    }),
    [aboutLine, about, asks, offer, inTab, target, actions],
  );
  // For ifStillHere the steps of fromPane are spread over the general actions, so those it brings
  // win and the others stay. Turning the order round would lose the tie to this target.
  const callbacks = useMemo<ChatCallbacks>(
    () => ({
      ...callbacksOf(actions, 'right'),
      ...paneWays(actions, isNew, about),
      ifStillHere: paneWays({ ...actions, ...actions.fromPane(target) }, isNew, about),
      onAsked: actions.consumePaneQuestion,
    }),
    [actions, isNew, target, about],
  );

  return (
    <NorivaView
      {...callbacks}
      core={core}
      conversations={lists.conversations}
      topic={topic}
      pane={pane}
      landOn={target}
      ask={isNew ? about : undefined}
      asks={isNew ? asks : undefined}
      draftOf={aboutKey(target)}
      question={target.question}
      fromAutomation={useFromAutomation(topic, place)}
    />
  );
}

/**
 * What both chats share. The side says where a step was taken: the middle passes 'left', the pane
 * 'right'.
 */
function callbacksOf(actions: WindowActions, side: Side): ChatCallbacks {
  return {
    onCloseThread: actions.closeThread,
    onDeleteThread: actions.askToDelete,
    onOpenChat: (id) => actions.openChat(id, side),
    onOpenRun: (card) => actions.openRun(card, side),
    onOpenMemory: () => actions.openSettings('noriva-ai'),
    onOpenConnectors: () => actions.openSettings('noriva-ai', 'catalog'),
  };
}

/**
 * Asks for three steps only, so the full window actions fit as well as the result of fromHere. The
 * draft id that onTopic may be given is dropped here.
 */
function waysOn(steps: Pick<TabActions, 'showTopic' | 'openBeside' | 'openConversation'>): WaysOn {
  return {
    onTopic: (id) => steps.showTopic(id),
    onToggleCompanion: (thread) => steps.openBeside(thread),
    onOpenConversation: steps.openConversation,
  };
}

/**
 * The topic is the id found in the list of chats, not the one in the view, so it is undefined for
 * a chat that is not listed yet.
 */
function middleCallbacks(actions: WindowActions, topic: string | undefined): ChatCallbacks {
  return {
    ...callbacksOf(actions, 'left'),
    ...waysOn(actions),
    onAsked: actions.consumeQuestion,
    onPlanShown: actions.planShown,
    onMoveCompanion: actions.moveCompanion,
    onOpenNeedsYou: actions.openNeedsYou,
    onOpenAutomations: () => actions.navigate({ section: 'automations' }),
    onOpenPlan: () => actions.openSettings('account'),
    onOpenProposal: (proposal) => actions.openBeside(proposal),
    onHandOff: actions.handTodo,
    onStartTodo: actions.startTodoFromMessage,
    onOpenTodo: (id) => actions.openTodo(id),
    onOpenTodoChat: (chat, todo) => actions.openTodoChat(chat, todo),
    // A listed chat is passed along with the item, as in { topic: 'a', about }; otherwise only the
    // item goes.
    onShowSession: (about) => actions.showBeside(about, topic === undefined ? undefined : { topic, about }),
  };
}

/** A thread that is started from a new topic takes that topic's place. */
function paneWays(
  steps: Pick<WindowActions, 'setPaneTopic' | 'inPlace' | 'showConversationBeside' | 'openBeside'>,
  isNew: boolean,
  about: AskItem | undefined,
): WaysOn {
  return {
    // A draft that has become a chat is found wherever it is by now.
    onTopic: (id = 'new', draftId) =>
      draftId === undefined ? steps.inPlace(withPaneTopic(id)) : steps.setPaneTopic(id, draftId),
    // A new topic with a subject shows the thread together with that subject. A new topic without
    // one opens the thread as if from the left, and a chat that already exists opens it from the
    // right.
    onToggleCompanion(thread) {
      if (isNew && about) steps.showConversationBeside(thread.id, about);
      else steps.openBeside(thread, isNew ? 'left' : 'right');
    },
  };
}
