/** The way to the main chat: among the threads, and as an icon of the rail. */
import { MAIN_CHAT_ROUTE } from '../../../main/shell/windows/window-tabs.ts';
import { coachMark } from '../../kit/guide/coach-marks.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { AgentMark } from '../../kit/marks/agent-mark.tsx';
import { executorName } from '../../kit/threads/main-chat.ts';
import { t } from '../../kit/translator.ts';
import { Tag } from '../blocks/row.tsx';
import { GroupSignal, Signal } from '../blocks/signal.tsx';
import { useInputs } from '../inputs.ts';
import { shownThreads } from '../threads/on-screen.ts';
import { isQuiet, signalOf } from '../threads/signals.ts';
import type { ChatEntry } from '../threads/thread-entries.ts';
import { routeOf } from '../threads/thread-facts.ts';
import type { ThreadLists } from '../threads/use-thread-lists.ts';
import { RouteRow } from './route-row.tsx';
import { foldParts, type RowFold } from './row-parts.tsx';

interface MainChatRowProps {
  /** Absent until the account has a main chat. */
  entry?: ChatEntry;
  fold?: RowFold;
  /** Other threads are picked, and only they are lit. */
  dimmed: boolean;
}

export function MainChatRow({ entry, fold, dimmed }: MainChatRowProps) {
  const inputs = useInputs();
  const { norivaOn } = shownThreads(inputs, entry?.id);
  const signal = signalOf(entry ? [entry] : [], []);
  const end = isQuiet(signal) ? <Tag>{executorName(inputs.mainChat)}</Tag> : <Signal {...signal} />;
  return (
    <RouteRow
      mark={<Icon name="norivaRing" />}
      label={t('sidebar.main-chat')}
      lit={norivaOn && !dimmed}
      aria-current={norivaOn ? 'page' : undefined}
      data-thread={entry?.id}
      {...coachMark('main-chat')}
      {...foldParts(fold, end)}
      route={MAIN_CHAT_ROUTE}
      onOpen={() => inputs.onOpenTopic()}
    />
  );
}

/**
 * The main chat in the narrow sidebar, where it stands for every thread. Where they have no room beside it, it gives
 * their signal too.
 */
export function RailMainRow({ lists: { entries, shown } }: { lists: ThreadLists }) {
  const { section, conversationId, detailOnScreen, mainChat, rail, onOpenConversation, onOpenTopic } =
    useInputs();
  const agent = entries.find((entry) => entry.kind === 'agent' && entry.main);
  const isPage = shown.norivaOn || (agent !== undefined && !detailOnScreen && conversationId === agent.id);
  const label = `${t('sidebar.main-chat')} · ${executorName(mainChat)}`;
  return (
    <RouteRow
      mark={
        agent?.kind === 'agent' ? (
          <AgentMark provider={agent.conversation.provider} size="sm" />
        ) : (
          <Icon name="norivaRing" />
        )
      }
      label={label}
      title={label}
      lit={section === 'noriva'}
      aria-current={isPage ? 'page' : section === 'noriva' || undefined}
      {...coachMark('main-chat')}
      route={agent ? routeOf(agent, agent.id) : MAIN_CHAT_ROUTE}
      onOpen={() => (agent ? onOpenConversation(agent.id) : onOpenTopic())}
    >
      {!rail?.threads && <GroupSignal entries={entries.filter(({ main }) => !main)} place="summary" />}
    </RouteRow>
  );
}
