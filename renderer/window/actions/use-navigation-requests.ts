import { useEffect, useEffectEvent } from 'react';
import { LIVE_MEETING_ID } from '../../../main/live/live-page.ts';
import type { NavigationTarget } from '../../../main/shell/windows/navigation-target.ts';
import { useApi } from '../../kit/api.tsx';
import type { ShellView } from '../navigation/shell-view.ts';
import type { WindowActions } from './window-actions.ts';

/** Where menus, notifications, the tray and the floating panels lead, in the tab that is in front by then. */
export function useNavigationRequests(actions: WindowActions) {
  const { app } = useApi();
  const lead = useEffectEvent((target: NavigationTarget) => {
    actions.endSearch();
    if (typeof target === 'string') leadToPage(target, actions);
    else leadTo(target, actions);
  });
  useEffect(() => app.onNavigate(lead), [app]);
}

function leadTo(target: Exclude<NavigationTarget, string>, actions: WindowActions) {
  if ('conversation' in target) actions.openConversation(target.conversation);
  else if ('session' in target) actions.jumpTo(session(target.session));
  else if ('plan' in target) actions.reviewPlan(target.plan);
  else if ('liveMeeting' in target) actions.openLiveTab(target.liveMeeting);
  else {
    actions.jumpTo(session(LIVE_MEETING_ID));
    actions.inPlace(({ view }) => ({ view, companion: target.liveTopic }));
  }
}

function leadToPage(page: Extract<NavigationTarget, string>, actions: WindowActions) {
  switch (page) {
    case 'noriva':
      return actions.openMainChat();
    case 'settings':
      return actions.openSettings();
    case 'settings-general':
      return actions.visitSettings('general');
    case 'settings-meetings':
      return actions.visitSettings('meetings');
    case 'needs-you':
      return actions.openNeedsYou();
    case 'live-meeting':
      return actions.jumpTo(session(LIVE_MEETING_ID));
    case 'ring':
      return actions.openRingSetup();
    case 'new-topic':
      return actions.showTopic('new');
    case 'new-claude':
      return actions.startConversation('claude');
    case 'new-codex':
      return actions.startConversation('codex');
    case 'new-tovra':
      return actions.startConversation('tovra');
    default:
      return actions.navigate({ section: page });
  }
}

function session(selectedId: string): ShellView {
  return { section: 'sessions', selectedId };
}
