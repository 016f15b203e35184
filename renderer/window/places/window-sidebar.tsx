import { use } from 'react';
import type { AuthState } from '../../../main/account/sign-in/auth-state.ts';
import { SidebarLayoutContext } from '../../kit/columns/columns-context.ts';
import { useRingSettings } from '../../kit/ring/use-ring-settings.ts';
import { useNeedsYouCounts } from '../../kit/status/needs-you.ts';
import { Sidebar } from '../../sidebar/sidebar.tsx';
import { mainChatDraftKey } from '../conversation/main-chat-view.ts';
import { threadOf, topicOf } from '../navigation/beside-target.ts';
import { samePlace } from '../navigation/shell-view.ts';
import type { Place } from './place.ts';

interface WindowSidebarProps {
  place: Place;
  auth: AuthState;
  /** The account can dictate with a ring. */
  hasRing: boolean;
}

export function WindowSidebar({ place, auth, hasRing }: WindowSidebarProps) {
  const { navigation, lists, state, lateFailure, core, agents, actions } = place;
  const { view, companion } = navigation.page;
  const layout = use(SidebarLayoutContext);
  const needing = useNeedsYouCounts();
  const ring = useRingSettings(hasRing).settings;
  const topicBeside = topicOf(companion)?.topic;
  if (!layout) return null;
  return (
    <Sidebar
      {...layout}
      {...{ core, agents, auth, ring }}
      section={view.section}
      topic={view.topic}
      conversationId={view.conversationId}
      threadOnScreen={view.thread}
      starting={view.starting !== undefined}
      detailOnScreen={view.detail !== undefined}
      pane={threadOf(companion)?.id ?? (topicBeside === 'new' ? undefined : topicBeside)}
      main={lists.main}
      topics={lists.topics}
      workingTopics={lists.workingTopics}
      conversations={lists.conversations}
      mainChat={lists.mainChat}
      mainChatDraft={mainChatDraftKey(lists.mainChat)}
      needsYou={needing.todos}
      agentsNeedYou={needing.agents}
      agentsError={[state.agentsError, lateFailure].filter(Boolean).join(' ')}
      ringOpenFailed={state.ringFailed}
      onSelectSection={(section) => samePlace(view, { section }) || actions.navigate({ section })}
      onOpenTopic={actions.openSidebarTopic}
      onOpenConversation={actions.openConversation}
      onOpenComputerSession={actions.openComputerSession}
      onOpenElsewhere={actions.openPageElsewhere}
      onOpenMenu={actions.showOpenMenu}
      onStartConversation={actions.startConversation}
      onDeleteConversation={actions.askToDelete}
      onDeleteThreads={actions.deleteThreads}
      onSearch={actions.search}
      onSetUpAgents={actions.setUpAgents}
      onOpenSettings={() => actions.openSettings()}
      onOpenAgentsSettings={() => actions.openSettings('agents')}
      onOpenMainChatSettings={() => actions.openSettings('main-chat')}
      onOpenRing={actions.openRingSetup}
      onOpenRingSettings={() => actions.openSettings('dictation')}
      onOpenMeeting={actions.openMeeting}
    />
  );
}
