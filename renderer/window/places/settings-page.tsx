import type { AuthState } from '../../../main/account/sign-in/auth-state.ts';
import { SettingsView } from '../../settings/frame/settings-view.tsx';
import type { Place } from './place.ts';

interface SettingsPageProps {
  place: Place;
  auth: AuthState;
  onClose: () => void;
}

/** The settings take the whole window, and lead back to what it showed before. */
export function SettingsPage({ place, auth, onClose }: SettingsPageProps) {
  const { actions, agents, core } = place;
  const { settingsPage, settingsSubpage, back } = place.navigation.page.view;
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
      onClose={onClose}
    />
  );
}
