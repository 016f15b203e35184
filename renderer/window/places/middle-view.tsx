import { Toolbar } from '../../kit/columns/toolbar.tsx';
import { ThreadBack } from '../../kit/detail-head/thread-back.tsx';
import { backTo } from '../../kit/detail-head/way-back.ts';
import { SectionStart } from '../../kit/feedback/section-start.tsx';
import type { Threads } from '../../kit/threads/use-threads.ts';
import { t } from '../../kit/translator.ts';
import type { WindowActions } from '../actions/window-actions.ts';
import { showsMainChat } from '../conversation/main-chat-view.ts';
import type { Navigation } from '../navigation/history.ts';
import { BesideBody } from './beside-body.tsx';
import { ChatPage, type ChatPanel } from './chat-page.tsx';
import { MainChatStart } from './chat-start.tsx';
import { ListSection } from './list-section.tsx';
import { placeName } from './place-names.tsx';

interface MiddleViewProps {
  navigation: Navigation;
  threads: Threads;
  actions: WindowActions;
  panel?: ChatPanel;
}

/** The screen of the page that is shown: this is where each has its place. */
export function MiddleView({ navigation, threads, actions, panel }: MiddleViewProps) {
  const { page, back } = navigation;
  const { view } = page;
  if (view.detail) {
    const origin = back.at(-1);
    const place = (origin && placeName(origin.view, threads)) ?? t('app.back');
    return (
      <>
        <Toolbar>{origin && <ThreadBack back={backTo(place, actions.back)} />}</Toolbar>
        <BesideBody target={view.detail} view={view} threads={threads} />
      </>
    );
  }
  switch (view.section) {
    case 'noriva': {
      const unnamed = view.topic === 'new' ? t('tabs.new-topic') : t('agent.conversation');
      return (
        <ChatPage title={placeName(view, threads) || unnamed} panel={panel}>
          {showsMainChat(view, threads.mainChat) ? (
            <MainChatStart />
          ) : (
            <SectionStart icon="chat">{t('chat.empty-title')}</SectionStart>
          )}
        </ChatPage>
      );
    }
    case 'ring':
    case 'settings':
      return null;
    default:
      return <ListSection section={view.section} />;
  }
}
