/*
 * Turns the view of the current page into the one screen for the middle of the window. The choice
 * is a chain of tests in which the first match wins, ending in the chat when nothing else fits.
 * Conversations and that chat also get a panel built from the page's tabs, whose body is the
 * page's companion. All of it stands inside Openers for the left side, while the panel's body sets
 * its own for the right.
 */
import type { OpenedTabs } from '../../kit/right-column/right-panel.tsx';
import { AgentFolderPane } from '../../settings/agents/agent-folder-pane.tsx';
import { AutomationsView } from '../../work/automations/list/automations-view.tsx';
import { besideKey, isDetail } from '../navigation/beside-target.ts';
import { tabsOf } from '../navigation/page.ts';
import { ComputerThread, MiddleConversation } from './agent-places.tsx';
import { BesideBody, Openers } from './beside-body.tsx';
import { MiddleChat } from './chat-places.tsx';
import { DetailView } from './detail-view.tsx';
import { DictationPlace } from './dictation-place.tsx';
import { FilesPlace } from './file-places.tsx';
import type { Place } from './place.ts';
import { BesideName } from './place-names.tsx';
import { SessionsPlace } from './session-places.tsx';
import { TodosPlace } from './todo-places.tsx';

interface MiddleViewProps {
  place: Place;
  /** The page was asked for as the main chat, not by that chat's id. */
  openedAsMain: boolean;
}

/** The screen of the page that is shown: this is where each has its place. */
export function MiddleView(props: MiddleViewProps) {
  return (
    <Openers place={props.place} side="left">
      {screenOf(props)}
    </Openers>
  );
}

/**
 * The order of the tests matters, as a view can carry several of these fields. A detail goes
 * before its section: with section 'files' and a detail, the item is drawn and not the list.
 */
function screenOf({ place, openedAsMain }: MiddleViewProps) {
  const { section, detail, thread, starting, folder, conversationId: id } = place.navigation.page.view;
  if (detail && isDetail(detail))
    return <DetailView key={besideKey(detail)} place={place} target={detail} side="left" />;
  // These two draw nothing here. Without this line they would fall through to the chat at the end.
  if (section === 'ring' || section === 'settings') return null;
  if (section === 'sessions') return <SessionsPlace place={place} />;
  if (section === 'todos') return <TodosPlace place={place} />;
  if (section === 'automations') return <AutomationsSection place={place} />;
  if (section === 'dictation') return <DictationPlace place={place} />;
  if (section === 'files') return <FilesPlace place={place} />;
  // The key joins device and thread, so the same thread id on another device gets a fresh
  // instance.
  if (thread)
    return <ComputerThread key={`${thread.deviceId} ${thread.threadId}`} place={place} thread={thread} />;
  // Has the same component and key as the line for a plain conversation id. When the started
  // thread is later shown under that id, React keeps the instance and its state.
  if (starting) {
    const { threadId } = starting;
    return <MiddleConversation key={threadId} place={place} id={threadId} starting={starting} />;
  }
  if (id) return <MiddleConversation key={id} place={place} id={id} panel={chatPanel(place)} />;
  if (folder)
    return <AgentFolderPane key={folder.provider} need={folder} onResult={place.actions.startedInFolder} />;
  // No field chose a screen, so this is the product's own chat, whether it has a topic already or
  // not.
  return <MiddleChat place={place} panel={chatPanel(place)} openedAsMain={openedAsMain} />;
}

function AutomationsSection({ place: { navigation, actions } }: { place: Place }) {
  return (
    <AutomationsView
      selectedId={navigation.page.view.selectedId}
      onSelect={actions.pick}
      onOpenChat={(id, about, card) => actions.openAutomationChat(id, about, card, 'left')}
    />
  );
}

/** What is opened from a conversation becomes a tab of its own right column. */
function chatPanel(place: Place): OpenedTabs | undefined {
  const { navigation, actions, lists } = place;
  const { view, companion } = navigation.page;
  const targets = tabsOf(navigation.page);
  // Without tabs there is no panel at all, rather than an empty one.
  if (targets.length === 0) return undefined;
  // Tabs, the active one and the pick are all matched by besideKey, so they must go on using the
  // same function. With tabs but no companion, active is undefined: the panel is closed and its
  // tabs remain.
  return {
    tabs: targets.map((target) => ({
      key: besideKey(target),
      label: <BesideName target={target} view={view} lists={lists} />,
    })),
    active: companion && besideKey(companion),
    body: companion && <BesideBody place={place} target={companion} inTab />,
    // The panel knows only keys, so the target is looked up again; a key that no longer has a tab
    // is ignored.
    onPick(key) {
      const target = targets.find((each) => besideKey(each) === key);
      if (target) actions.openBeside(target);
    },
    onClose: actions.closeTab,
  };
}
