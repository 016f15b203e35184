import { useState } from 'react';
import type { AuthState } from '../../../main/account/sign-in/auth-state.ts';
import { SettingsView } from '../../settings/frame/settings-view.tsx';
import type { WindowLists } from '../state/use-window-lists.ts';
import type { Place } from './place.ts';

interface SettingsPageProps {
  place: Place;
  auth: AuthState;
}

/** The settings take the whole window, and lead back to what it showed before. */
export function SettingsPage({ place, auth }: SettingsPageProps) {
  const { actions, agents, core, lists } = place;
  const { settingsPage, settingsSubpage, back } = place.navigation.page.view;
  const [before] = useState(lists);

  function close() {
    // Another device may have deleted what was open beside the page.
    const left = new Set(idsOf(lists));
    for (const id of idsOf(before)) if (!left.has(id)) actions.closeThread(id);
    actions.closeSettings();
  }

  return (
    <SettingsView
      auth={auth}
      core={core}
      agents={agents}
      initialPage={settingsPage}
      initialSubpage={settingsSubpage}
      showUpdateResult={settingsPage === 'general'}
      from={back && back.section !== 'settings' ? back.section : undefined}
      onSetUpAgents={actions.setUpAgents}
      onOpenSession={(selectedId) => actions.navigate({ section: 'sessions', selectedId })}
      onClose={close}
    />
  );
}

function idsOf({ chats, allConversations }: WindowLists): string[] {
  return [...chats.map(({ id }) => id), ...allConversations.map(({ sessionId }) => sessionId)];
}
