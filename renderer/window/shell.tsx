/**
 * The window of somebody who is signed in. It holds the window's tabs and gives each screen its place; whatever a
 * screen can ask of the window, it finds among the window's actions.
 */
import { type ReactNode, useCallback, useEffect, useMemo, useRef } from 'react';
import type { AuthState } from '../../main/account/sign-in/auth-state.ts';
import { closeAt, selectAt } from '../../main/shell/windows/tab-set.ts';
import type { WindowState } from '../../main/shell/windows/window-tabs.ts';
import { useApi } from '../kit/api.tsx';
import { restoreDetailScroll } from '../kit/columns/detail-scroll.ts';
import { ALL_SETTING_READS } from '../kit/data/setting-reads.ts';
import { useWarmSettings } from '../kit/data/use-cached.ts';
import { type AskPane, AskPaneContext } from '../kit/detail-head/ask-pane.ts';
import { trackLiveMeeting } from '../kit/live/live-meeting.ts';
import type { Threads } from '../kit/threads/use-threads.ts';
import { t } from '../kit/translator.ts';
import { Sidebar } from '../sidebar/sidebar.tsx';
import { useNavigationRequests } from './actions/use-navigation-requests.ts';
import { useOpenSection } from './actions/use-open-section.ts';
import { useWindowKeys } from './actions/use-window-keys.ts';
import { createWindowActions, type WindowActions } from './actions/window-actions.ts';
import { useMainChatName } from './conversation/use-main-chat-name.ts';
import { useSharedConversation } from './conversation/use-shared-conversation.ts';
import { Frame } from './frame/frame.tsx';
import { type BesideTarget, besideKey, changesOf, threadOf, topicOf } from './navigation/beside-target.ts';
import { type Page, tabsOf } from './navigation/page.ts';
import { isChatView, LIST_SECTIONS, MAIN_CHAT, type ShellView } from './navigation/shell-view.ts';
import { frontOf } from './navigation/window-tabs.ts';
import { BesideBody } from './places/beside-body.tsx';
import type { ChatPanel } from './places/chat-page.tsx';
import { MiddleView } from './places/middle-view.tsx';
import { BesideName } from './places/place-names.tsx';
import { SettingsPage } from './places/settings-page.tsx';
import type { TabQueue } from './tabs/tab-queue.ts';
import { TabStrip } from './tabs/tab-strip.tsx';
import { TabTitle } from './tabs/tab-title.tsx';
import { useWindowTabs } from './tabs/use-window-tabs.ts';

interface ShellProps {
  auth: AuthState;
  /** Nothing where it could not be read. */
  initial?: WindowState;
  commands: TabQueue;
  threads: Threads;
}

export function Shell({ auth, initial, commands, threads }: ShellProps) {
  const api = useApi();
  const [tabs, change] = useWindowTabs(initial, commands);
  const selectTab = useCallback((index: number) => change((current) => selectAt(current, index)), [change]);
  const closeTab = useCallback((index: number) => change((current) => closeAt(current, index)), [change]);
  const front = frontOf(tabs);
  const { page, back, forward } = front.navigation;
  const { view, companion } = page;
  const inSettings = view.section === 'settings';

  const returning = useReturn(page);
  const actions = useMemo(
    () => createWindowActions({ tabId: front.id, change, window: api.window, returning }),
    [front.id, change, api, returning],
  );

  const closeSettings = () => actions.navigate(view.back ?? MAIN_CHAT);

  const chosenPage = useMainChatName(front, threads.mainChat, change);
  useSharedConversation({ page: chosenPage, view, threads, actions, opened: initial?.opened === true });
  useNavigationRequests(actions);
  const isOpen = useOpenSection(view.section, auth.environment, actions);
  useWindowKeys({
    inSettings,
    back: actions.back,
    forward: actions.forward,
    close: inSettings ? closeSettings : companion && actions.closeCompanion,
  });
  useWarmSettings(ALL_SETTING_READS);
  useEffect(() => trackLiveMeeting(api), [api]);

  const about = topicOf(companion)?.about ?? threadOf(companion)?.about;
  const askPane = useMemo<AskPane>(() => ({ about, shown: () => {} }), [about]);

  const isChat = isChatView(view);
  const besideBody = (inTab: boolean) =>
    companion && (
      <BesideBody
        key={`${front.id} ${besideKey(companion)}`}
        target={companion}
        view={view}
        threads={threads}
        onClose={inTab ? undefined : actions.closeCompanion}
      />
    );

  return (
    <AskPaneContext value={askPane}>
      <Frame
        hasList={LIST_SECTIONS.includes(view.section) && !view.detail}
        threads={view.section === 'noriva'}
        listChat={isListChat(view, companion)}
        sidebar={<Sidebar view={view} threads={threads} actions={actions} />}
        tabStrip={
          tabs.tabs.length > 1 ? <TabStrip tabs={tabs} onSelect={selectTab} onClose={closeTab} /> : undefined
        }
        beside={
          companion && !isChat ? { body: besideBody(false), resizeLabel: resizeLabel(companion) } : undefined
        }
        history={{
          canGoBack: back.length > 0,
          canGoForward: forward.length > 0,
          back: actions.back,
          forward: actions.forward,
        }}
        instead={inSettings ? <SettingsPage onClose={closeSettings} /> : undefined}
      >
        <TabTitle change={change}>
          {isOpen && (
            <MiddleView
              key={front.id}
              navigation={front.navigation}
              threads={threads}
              actions={actions}
              panel={isChat ? chatPanel(page, threads, actions, besideBody(true)) : undefined}
            />
          )}
        </TabTitle>
      </Frame>
    </AskPaneContext>
  );
}

/** A chat about a to-do, or with an agent, takes the room of the to-do's own detail, so that the list stays. */
function isListChat({ section }: ShellView, companion: BesideTarget | undefined): boolean {
  const isAboutTodo = topicOf(companion)?.about?.kind === 'todo';
  return section === 'todos' && (isAboutTodo || threadOf(companion) !== undefined);
}

function resizeLabel(companion: BesideTarget): string {
  if (topicOf(companion)) return t('app.resize-noriva-pane');
  return changesOf(companion) ? t('app.resize-changes-pane') : t('app.resize-pane');
}

function chatPanel(
  page: Page,
  threads: Threads,
  { openBeside, closeTab, closeCompanion }: WindowActions,
  body: ReactNode,
): ChatPanel | undefined {
  const targets = tabsOf(page);
  if (targets.length === 0) return undefined;
  return {
    tabs: targets.map((target) => ({
      key: besideKey(target),
      label: <BesideName target={target} view={page.view} threads={threads} />,
    })),
    active: page.companion && besideKey(page.companion),
    body,
    onPick(key) {
      const target = targets.find((each) => besideKey(each) === key);
      if (target) openBeside(target);
    },
    onClose: closeTab,
    onDismiss: closeCompanion,
  };
}

/** Answers what to call before a step through the history: the page that it leads to opens where it was left. */
function useReturn(page: Page): () => void {
  const returns = useRef(false);
  useEffect(() => {
    if (!returns.current) return;
    returns.current = false;
    return page.scroll && restoreDetailScroll(page.scroll);
  }, [page]);
  return useCallback(() => {
    returns.current = true;
  }, []);
}
