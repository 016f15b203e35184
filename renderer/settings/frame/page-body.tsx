/*
 * Chooses the settings page to render and wires its links. What to render comes from shown, while
 * place is the base for moves within a page: they copy it and change the subpage or the person.
 * Moves to another page start from a new place. Each move goes out through onGo, so nothing about
 * the position is kept here.
 */
import { AUDIO_DONT_KEEP, MAIN_CHAT_ANY_THREAD } from '../../../main/account/feature-flags.ts';
import type { Person } from '../../../main/library/people/person.ts';
import { SETTING_READS } from '../../kit/data/setting-reads.ts';
import { useSettingRead } from '../../kit/data/use-cached.ts';
import type { SettingsPage } from '../../kit/guide/settings-links.ts';
import { AccountPage } from '../account/account-page.tsx';
import { ActivityPage } from '../activity/activity-page.tsx';
import { AgentsPage } from '../agents/agents-page.tsx';
import { DictationPage } from '../dictation/dictation-page.tsx';
import { GeneralPage } from '../general/general-page.tsx';
import { HelpPage } from '../general/help-page.tsx';
import { MainChatPage } from '../main-chat/main-chat-page.tsx';
import { MeetingsPage } from '../meetings/meetings-page.tsx';
import { NorivaAiPage } from '../noriva-ai/noriva-ai-page.tsx';
import type { SettingsPages } from '../pages/use-settings-pages.ts';
import { PeoplePage } from '../people/people-page.tsx';
import { SessionsPage } from '../sessions/sessions-page.tsx';
import { AiDataSharingRow } from '../storage/ai-data-sharing-row.tsx';
import { FileSettings } from '../storage/file-settings.tsx';
import { PrivacyMode } from '../storage/privacy-mode.tsx';
import { TodosPage } from '../todos/todos-page.tsx';
import type { SettingsPlace, ShownPlace } from './settings-place.ts';
import type { SettingsViewProps } from './settings-view.tsx';

interface PageBodyProps extends SettingsViewProps {
  known: SettingsPages;
  place: SettingsPlace;
  shown: ShownPlace<Person>;
  /**
   * Handed on to the general page only, as is the callback below.
   */
  revealUpdates: boolean;
  onUpdatesVisible: () => void;
  onGo: (place: SettingsPlace) => void;
}

/** The page that is shown, with the ways from it to others. */
export function PageBody(props: PageBodyProps) {
  const { auth, core, agents, onSetUpAgents, onOpenSession, known, place, shown, onGo } = props;
  const { flags, layer, people } = known;
  const { subpage, person } = shown;
  // Read before the switch, because a hook must run on every render whichever page is shown. It is
  // undefined until there is data.
  const exits = useSettingRead(SETTING_READS.accountExits).data;
  // Makes a handler for a link to another page. The place it sends has only the page, so a subpage
  // or person of the old one isn't carried along.
  const go = (page: SettingsPage) => () => onGo({ page });

  switch (shown.page.id) {
    case 'account':
      // Activity is a subpage of the account page but replaces it completely.
      if (subpage === 'activity') return <ActivityPage />;
      return <AccountPage auth={auth} onOpenActivity={() => onGo({ ...place, subpage: 'activity' })} />;
    case 'general':
      return <GeneralPage revealUpdates={props.revealUpdates} onUpdatesVisible={props.onUpdatesVisible} />;
    case 'meetings':
      return <MeetingsPage core={core} />;
    case 'dictation':
      // The vocabulary link of the dictation page leads to the sessions page.
      return <DictationPage onOpenVocabulary={go('sessions')} />;
    case 'sessions':
      return <SessionsPage />;
    case 'todos':
      return <TodosPage />;
    case 'people':
      // The person comes from shown and not from place, so without a person there personId is
      // undefined, whatever place says. When the person is gone, only that field is cleared and
      // the rest of the place stays.
      return (
        <PeoplePage
          people={people}
          layer={layer}
          personId={person?.id}
          blocked={subpage === 'blocked'}
          onOpenPerson={(id) => onGo({ ...place, person: id })}
          onOpenBlocked={() => onGo({ ...place, subpage: 'blocked' })}
          onOpenSession={onOpenSession}
          onGone={() => onGo({ ...place, person: undefined })}
        />
      );
    case 'files':
      return <FileSettings />;
    case 'noriva-ai':
      // The subpage type is shared by several pages. "activity" and "blocked" belong to the
      // account and people pages, so they are left out here and count as no subpage.
      return (
        <NorivaAiPage
          flags={flags}
          kept={exits}
          layer={layer}
          people={people.data}
          subpage={subpage === 'activity' || subpage === 'blocked' ? undefined : subpage}
          onPush={(pushed) => onGo({ ...place, subpage: pushed })}
        />
      );
    case 'main-chat':
      return <MainChatPage agents={agents} onOpenAgents={go('agents')} />;
    case 'agents':
      // The link to the main chat is passed only if the flag is exactly true; a missing flag means
      // no handler.
      return (
        <AgentsPage
          agents={agents}
          onSetUp={onSetUpAgents}
          onOpenMainChat={flags[MAIN_CHAT_ANY_THREAD] === true ? go('main-chat') : undefined}
        />
      );
    case 'privacy':
      // Privacy mode appears through either of two ways: the flag is true, or the account read
      // says keepOn is "none". While that read has no data, the flag alone decides.
      return (
        <>
          <AiDataSharingRow />
          {(flags[AUDIO_DONT_KEEP] === true || exits?.keepOn === 'none') && <PrivacyMode />}
        </>
      );
    case 'help':
      return <HelpPage />;
  }
}
