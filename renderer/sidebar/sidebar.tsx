/** The way to everything in the window: its sections, the user's conversations, and their account. */
import { use } from 'react';
import { MAIN_CHAT_ROUTE } from '../../main/shell/windows/window-tabs.ts';
import { SidebarLayoutContext } from '../kit/columns/columns-context.ts';
import { IconButton } from '../kit/controls/icon-button.tsx';
import { NeedsYouCount } from '../kit/feedback/needs-you-count.tsx';
import { Icon } from '../kit/icons/icon.tsx';
import type { PictureName } from '../kit/icons/icons.ts';
import { AgentMark } from '../kit/marks/agent-mark.tsx';
import { DICTATION, SCHEDULED_TASKS, useExperiments } from '../kit/status/experiments.ts';
import { useNeedsYouCounts } from '../kit/status/needs-you.ts';
import { type RecentThread, recentThreadsOf } from '../kit/threads/recent-threads.ts';
import type { Threads } from '../kit/threads/use-threads.ts';
import { t } from '../kit/translator.ts';
import type { WindowActions } from '../window/actions/window-actions.ts';
import { showsMainChat } from '../window/conversation/main-chat-view.ts';
import { type ShellView, samePlace } from '../window/navigation/shell-view.ts';
import { SECTION_NAMES } from '../window/navigation/window-tabs.ts';
import { AccountMenu } from './account-menu.tsx';
import styles from './sidebar.module.css';
import { SidebarRow } from './sidebar-row.tsx';

interface SidebarProps {
  view: ShellView;
  threads: Threads;
  actions: WindowActions;
}

interface LibrarySection {
  section: 'sessions' | 'todos' | 'automations' | 'files' | 'dictation';
  icon: PictureName;
  current: PictureName;
  /** Only while this is on. */
  flag?: string;
}

const LIBRARY: readonly LibrarySection[] = [
  { section: 'sessions', icon: 'sessions', current: 'sessionsActive' },
  { section: 'todos', icon: 'todos', current: 'todosActive' },
  { section: 'automations', icon: 'scheduled', current: 'scheduled', flag: SCHEDULED_TASKS },
  { section: 'files', icon: 'files', current: 'filesActive' },
  { section: 'dictation', icon: 'mic', current: 'mic', flag: DICTATION },
];

const MOST_THREADS = 40;

const NEW_THREAD = { section: 'noriva', topic: 'new' } as const;

export function Sidebar(props: SidebarProps) {
  const { rail } = use(SidebarLayoutContext) ?? {};
  return (
    <nav
      className={styles.sidebar}
      aria-label={t('sidebar.label')}
      data-sidebar
      data-rail={rail && (rail.threads ? 'threads' : 'icons')}
    >
      <div className={styles.bar}>
        <div className={styles.rows}>
          <MainChatRow {...props} />
          <LibraryRows {...props} />
          {!rail && <ThreadRows {...props} />}
        </div>
        <AccountMenu onOpenSettings={() => props.actions.openSettings()} />
      </div>
      {rail?.threads && (
        <div className={styles.beside}>
          <div className={styles.rows}>
            <ThreadRows {...props} />
          </div>
        </div>
      )}
    </nav>
  );
}

function MainChatRow({ view, threads: { mainChat }, actions }: SidebarProps) {
  return (
    <SidebarRow
      icon={<Icon name="norivaRing" />}
      label={t('sidebar.main-chat')}
      route={MAIN_CHAT_ROUTE}
      current={showsMainChat(view, mainChat)}
      actions={actions}
    />
  );
}

function LibraryRows({ view, actions }: SidebarProps) {
  const { flags } = useExperiments();
  const { todos: needYou } = useNeedsYouCounts();
  return LIBRARY.filter(({ flag }) => !flag || flags[flag] === true).map(({ section, icon, current }) => {
    const isCurrent = view.section === section;
    return (
      <SidebarRow
        key={section}
        icon={<Icon name={isCurrent ? current : icon} />}
        label={SECTION_NAMES[section]}
        route={{ section }}
        current={isCurrent}
        open={samePlace(view, { section })}
        actions={actions}
      >
        {section === 'todos' && needYou > 0 && (
          <NeedsYouCount count={needYou} place="row" label={t('work.tray.needs', { count: needYou })} />
        )}
      </SidebarRow>
    );
  });
}

function ThreadRows({ view, threads, actions }: SidebarProps) {
  const { chats = [], conversations = [], mainChat } = threads;
  const listed = recentThreadsOf(chats, conversations, MOST_THREADS).filter(
    ({ sessionId }) => sessionId !== mainChat?.sessionId,
  );
  return (
    <>
      <header className={styles.heading}>
        <h2>{t('sidebar.group-threads')}</h2>
        {listed.length > 0 && (
          <IconButton
            icon="plus"
            label={t('sidebar.new-thread')}
            small
            onClick={() => actions.navigate(NEW_THREAD)}
          />
        )}
      </header>
      {listed.map((thread) => (
        <ThreadRow key={thread.sessionId} thread={thread} view={view} actions={actions} />
      ))}
      {listed.length === 0 && (
        <SidebarRow
          icon={<Icon name="plus" />}
          label={t('sidebar.new-thread')}
          route={NEW_THREAD}
          current={samePlace(view, NEW_THREAD)}
          actions={actions}
        />
      )}
    </>
  );
}

interface ThreadRowProps extends Pick<SidebarProps, 'view' | 'actions'> {
  thread: RecentThread;
}

function ThreadRow({ thread: { sessionId, provider, title }, view, actions }: ThreadRowProps) {
  const isChat = provider === 'noriva';
  const route = {
    section: 'noriva',
    ...(isChat ? { topic: sessionId } : { conversationId: sessionId }),
  } as const;
  return (
    <SidebarRow
      icon={isChat ? <Icon name="chat" /> : <AgentMark provider={provider} size="sm" />}
      label={title}
      route={route}
      current={samePlace(view, route)}
      actions={actions}
    />
  );
}
