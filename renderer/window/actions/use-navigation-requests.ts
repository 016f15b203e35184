import { useEffect, useEffectEvent } from 'react';
import { LIVE_MEETING_ID } from '../../../main/live/live-page.ts';
import type { NavigationTarget } from '../../../main/shell/windows/navigation-target.ts';
import { useApi } from '../../kit/api.tsx';
import { useLiveMeeting } from '../../kit/live/live-meeting.ts';
import type { ShellView } from '../navigation/shell-view.ts';
import type { WindowActions } from './window-actions.ts';

/** Where menus, notifications, the tray and the floating panels lead, in the tab that is in front by then. */
export function useNavigationRequests(actions: WindowActions) {
  const { app } = useApi();
  const { meeting } = useLiveMeeting();
  const { navigate, jumpTo, inPlace, openConversation, openSettings } = actions;

  const lead = useEffectEvent((target: NavigationTarget) => {
    if (typeof target !== 'string') leadTo(target);
    else leadToPage(target);
  });

  function leadTo(target: Exclude<NavigationTarget, string>) {
    if ('conversation' in target) openConversation(target.conversation);
    else if ('session' in target) jumpTo(session(target.session));
    else if ('plan' in target) navigate({ section: 'noriva' });
    else if ('liveMeeting' in target) {
      const noted = meeting?.state === 'ended' ? undefined : meeting?.sessionId;
      jumpTo(session(noted ?? LIVE_MEETING_ID));
    } else {
      jumpTo(session(LIVE_MEETING_ID));
      inPlace(({ view }) => ({ view, companion: target.liveTopic }));
    }
  }

  function leadToPage(page: Extract<NavigationTarget, string>) {
    switch (page) {
      case 'settings':
        return openSettings();
      case 'settings-general':
        return openSettings('general');
      case 'settings-meetings':
        return openSettings('meetings');
      case 'needs-you':
        return navigate({ section: 'todos' });
      case 'live-meeting':
        return jumpTo(session(LIVE_MEETING_ID));
      case 'new-topic':
      case 'new-claude':
      case 'new-codex':
      case 'new-tovra':
        return navigate({ section: 'noriva', topic: 'new' });
      default:
        return navigate({ section: page });
    }
  }

  useEffect(() => app.onNavigate(lead), [app]);
}

function session(selectedId: string): ShellView {
  return { section: 'sessions', selectedId };
}
