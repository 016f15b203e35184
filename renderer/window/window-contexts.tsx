/** What the kit and the screens can reach from anywhere in a window, without its being handed down to them. */
import { type ReactNode, useMemo } from 'react';
import { HeardTurns } from '../chat/state/heard-turns.tsx';
import { RecipientMenuBody } from '../composer/ask/recipient-menu-body.tsx';
import { askChoices } from '../composer/recipients/agent-choices.ts';
import { ComputerSessionsProvider } from '../conversation/chains/computer-sessions.tsx';
import { type AskPane, AskPaneContext } from '../kit/detail-head/ask-pane.ts';
import { type SettingsLinks, SettingsLinksContext } from '../kit/guide/settings-links.ts';
import { useProposalsOn } from '../kit/status/proposals.ts';
import { type Recipients, RecipientsContext } from '../kit/threads/recipients.ts';
import { useSettingsPages } from '../settings/pages/use-settings-pages.ts';
import { threadOf, topicOf } from './navigation/beside-target.ts';
import type { Place } from './places/place.ts';

const RECIPIENTS: Recipients = { MenuBody: RecipientMenuBody, askChoices };

export function WindowContexts({ place, children }: { place: Place; children: ReactNode }) {
  const { navigation, actions, agents, core } = place;
  const { companion } = navigation.page;
  const about = topicOf(companion)?.about ?? threadOf(companion)?.about;
  const askPane = useMemo<AskPane>(() => ({ about, shown: actions.reportShown }), [about, actions]);
  const { opens } = useSettingsPages();
  const settingsLinks = useMemo<SettingsLinks>(
    () => ({ opens, open: actions.openSettings }),
    [opens, actions],
  );
  // Asked any earlier, this computer would have no sessions until the window is next focused.
  const daemonRuns = core?.connection === 'online' || core?.connection === 'offline';

  return (
    <ComputerSessionsProvider
      devices={agents.devices}
      enabled={useProposalsOn()}
      thisComputer={daemonRuns ? agents.thisMacId : undefined}
    >
      <SettingsLinksContext value={settingsLinks}>
        <RecipientsContext value={RECIPIENTS}>
          <AskPaneContext value={askPane}>
            <HeardTurns>{children}</HeardTurns>
          </AskPaneContext>
        </RecipientsContext>
      </SettingsLinksContext>
    </ComputerSessionsProvider>
  );
}
