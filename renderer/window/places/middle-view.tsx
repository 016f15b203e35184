import { ThreadBack } from '../../kit/detail-head/thread-back.tsx';
import { backTo } from '../../kit/detail-head/way-back.ts';
import { t } from '../../kit/translator.ts';
import type { Threads } from '../conversation/use-threads.ts';
import type { Navigation } from '../navigation/history.ts';
import { Toolbar } from '../toolbar.tsx';
import type { WindowActions } from '../window-actions.ts';
import { BesideBody } from './beside-body.tsx';
import { ChatPage, type ChatPanel } from './chat-page.tsx';
import { ListSection } from './list-section.tsx';
import { placeName } from './place-names.tsx';
import { SectionStart } from './section-start.tsx';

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
        <Toolbar>
          <ThreadBack back={backTo(place, actions.back)} />
        </Toolbar>
        <BesideBody target={view.detail} view={view} threads={threads} />
      </>
    );
  }
  switch (view.section) {
    case 'noriva': {
      const title = placeName(view, threads) ?? t('agent.conversation');
      return (
        <ChatPage title={title} panel={panel}>
          <SectionStart icon="norivaRing">{t('chat.empty-body')}</SectionStart>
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
